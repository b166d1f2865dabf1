import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The window with every sound of the programme. */
export function openMixer(): void {
  rendererLogger.info("View_FuncUse_VolcontrolDetail");
  const { currentWebContentId, streamSdk } = rootStore().streaming;
  const volcontrols = streamSdk?.volControls.map((control) => control.toJs());
  host.post(IpcChannel.OPEN_WINDOW, {
    type: WindowType.VOLCONTROL_DETAIL,
    mountData: { parentWindowId: currentWebContentId, volcontrols },
  });
}
