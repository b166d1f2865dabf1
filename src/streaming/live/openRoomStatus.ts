import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { getCameraBeautyFlags } from "#streaming/direction/cameraDiagnostics.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The window with all figures of the machine and the stream. */
export function openRoomStatus(tabName = "status"): void {
  const { currentWebContentId, streamSdk } = rootStore().streaming;
  host.post(IpcChannel.OPEN_WINDOW, {
    type: WindowType.ROOM_STATUS_DETAIL,
    mountData: {
      tabName,
      parentWindowId: currentWebContentId,
      roomStatus: streamSdk?.roomStatus,
      meiyanSetting: getCameraBeautyFlags(),
    },
  });
}
