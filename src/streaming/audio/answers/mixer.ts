import { IpcChannel } from "#common/ipcChannel.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import { mixer } from "#windows/mixer.ts";

let isReported = false;

/** The sounds of the programme, as the mixer and the editors of their sources change them. */
export const mixerAnswers = answersTo(mixer, {
  says: {
    [IpcChannel.EVENT_CHILD_WINDOW_MOUNTED]({ pageName }, asker) {
      if (pageName !== mixer.type) return;
      if (!isReported) reportCostReduction({ mainType: "device", subType: "audioStation" });
      isReported = true;
      const isAllowed = violationStore.allows(ControlledPermission.VOLUME_CHANGE);
      asker.tell(IpcChannel.EVENT_UPDATE_SILENCT_STATUS, { isAllowed });
      // a sound that has come while the window opened
      asker.tell(IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST, volumeControls.list);
    },
    [IpcChannel.EVENT_UPDATE_VOLUME_INFO]: volumeControls.change,
    [IpcChannel.EVENT_VOLCONTROL_FILTER_ACTION]: ({ type, filter, setting }) =>
      volumeControls.changeFilter(filter.uuid, type, setting),
    [IpcChannel.EVENT_GET_VOLUME_DEVICE]: (_, asker) =>
      asker.tell(IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST, volumeControls.list),
    [IpcChannel.EVENT_UPDATE_VOLUME_DEVICE]: ({ item, deviceId }) =>
      volumeControls.chooseDevice(item.uuid, deviceId),
    [IpcChannel.EVENT_SETTING_SAVE_CACHE]: () => rootStore().streaming.streamSdk?.saveCacheFile(),
  },
});
