/*
 * Links the mixer's window to volumeControls in both directions. What the window says is turned
 * into a change of a sound, a filter or a device, and what it shows is worked out from the current
 * list and the volume permission. The handlers therefore need not hand back the new list
 * themselves.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import { mixer } from "#windows/mixer.ts";

/** The sounds of the programme, as the mixer and the editors of their sources change them. */
export const mixerAnswers = answersTo(mixer, {
  says: {
    [IpcChannel.EVENT_UPDATE_VOLUME_INFO]: volumeControls.change,
    // The filter is found by its own uuid, not by that of the sound it belongs to.
    [IpcChannel.EVENT_VOLCONTROL_FILTER_ACTION]: ({ type, filter, setting }) =>
      volumeControls.changeFilter(filter.uuid, type, setting),
    /** Each word of a window is answered with what it shows. */
    [IpcChannel.EVENT_GET_VOLUME_DEVICE]() {},
    [IpcChannel.EVENT_UPDATE_VOLUME_DEVICE]: ({ item, deviceId }) =>
      volumeControls.chooseDevice(item.uuid, deviceId),
    // Without an engine there is nothing to save and the message has no effect.
    [IpcChannel.EVENT_SETTING_SAVE_CACHE]: () => rootStore().streaming.streamSdk?.saveCacheFile(),
  },
  meanwhile: {
    [IpcChannel.EVENT_GET_VOLUME_DEVICE]: "done",
    [IpcChannel.EVENT_SETTING_SAVE_CACHE]: "done",
  },
});

export const mixerShown = shownIn(mixer, {
  [IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST]: () => volumeControls.list,
  [IpcChannel.EVENT_UPDATE_SILENCT_STATUS]: () => ({
    isAllowed: violationStore.allows(ControlledPermission.VOLUME_CHANGE),
  }),
});
