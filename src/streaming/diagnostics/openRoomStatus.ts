import { openWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { getCameraBeautyFlags } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { roomStatus, RoomStatusDetailTab } from "#windows/roomStatus.ts";

/** The window with all figures of the machine and the stream. */
export function openRoomStatus(tabName: RoomStatusDetailTab = RoomStatusDetailTab.STATUS): void {
  openWindow(roomStatus, { tabName, meiyanSetting: getCameraBeautyFlags() });
  tellWindow(roomStatus, "SHOW_TAB", { tabName }); // one that is open already
}
