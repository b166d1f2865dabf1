import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { getCameraBeautyFlags } from "#streaming/direction/cameraDiagnostics.ts";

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
