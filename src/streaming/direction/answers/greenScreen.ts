import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { greenScreenHandlers } from "#streaming/direction/greenScreen.ts";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";
import type { ChildMessage, Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** A new background needs its time to cover the old one. */
const BACKGROUND_SHOWN_AFTER = 2000;

const changes =
  (act: (message: ChildMessage) => void): Handlers[string] =>
  (_, message) => {
    act(message);
    sendPureStreamScene();
  };

/** Green screens and the regions that are cut out, as their editors change them. */
export const greenScreen: Handlers = {
  [IpcChannel.EVENT_GREEN_BG](_, message) {
    if (!greenScreenHandlers.onGreenBackground(message)) return;
    rootStore().streaming.forceUpdate();
    setTimeout(sendPureStreamScene, BACKGROUND_SHOWN_AFTER);
  },
  [IpcChannel.EVENT_GREEN_SETTING]: changes(greenScreenHandlers.onGreenSetting),
  [IpcChannel.EVENT_GREEN_COLOR]: changes(greenScreenHandlers.onGreenColor),
  [IpcChannel.EVENT_GREEN_SETTING_ADJUST]: changes(greenScreenHandlers.onGreenSettingAdjust),
  [IpcChannel.EVENT_GREEN_ZONE]: changes(greenScreenHandlers.updateGreenScreenZone),
  [IpcChannel.EVENT_GREEN_ENABLE]: changes(greenScreenHandlers.onGreenEnable),
  [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: (_, message) =>
    greenScreenHandlers.onGreenWindowMounted(message),
  [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: (_, message) =>
    greenScreenHandlers.onMattingGetLiveImage(message),
};
