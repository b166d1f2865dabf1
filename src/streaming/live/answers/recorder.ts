import { IpcChannel } from "#common/ipcChannel.ts";
import { running } from "#streaming/sdk/programme.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import { recorder } from "#windows/recorder.ts";

/** The engine records; its window only asks. */
export const recorderAnswers = answersTo(recorder, {
  says: {
    [IpcChannel.EVENT_LIVE_RECORDER_INFO]: (info) => startedSdk().setLiveRecorderInfo(info),
    [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: ({ recording }) =>
      recording ? startedSdk().startRecord() : startedSdk().stopRecord(),
  },
  asks: { GET_RECORDER_INFO: () => startedSdk().getLiveRecorderInfo() },
  meanwhile: { [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: "kept" },
});

export const shownRecording = shownIn(
  recorder,
  {
    [IpcChannel.EVENT_LIVE_RECORDER_STATUS]: () =>
      rootStore().streaming.streamSdk && running().recording,
  },
  0,
);
