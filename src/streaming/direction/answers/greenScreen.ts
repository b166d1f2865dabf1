import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { greenScreenHandlers } from "#streaming/direction/greenScreen.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";

/** Green screens and the regions that are cut out, as their editors change them. */
export const greenScreen: Handlers = {
  [IpcChannel.EVENT_GREEN_BG]: (_, message) => greenScreenHandlers.onGreenBackground(message),
  [IpcChannel.EVENT_GREEN_SETTING]: (_, message) => greenScreenHandlers.onGreenSetting(message),
  [IpcChannel.EVENT_GREEN_COLOR]: (_, message) => greenScreenHandlers.onGreenColor(message),
  [IpcChannel.EVENT_GREEN_SETTING_ADJUST]: (_, message) =>
    greenScreenHandlers.onGreenSettingAdjust(message),
  [IpcChannel.EVENT_GREEN_ZONE]: (_, message) => greenScreenHandlers.updateGreenScreenZone(message),
  [IpcChannel.EVENT_GREEN_ENABLE]: (_, message) => greenScreenHandlers.onGreenEnable(message),
  [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: (_, message) =>
    greenScreenHandlers.onGreenWindowMounted(message),
  [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: (_, message) =>
    greenScreenHandlers.onMattingGetLiveImage(message),
};
