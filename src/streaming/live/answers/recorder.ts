import { IpcChannel } from "#common/ipcChannel.ts";
import { running } from "#streaming/sdk/programme.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { recorder } from "#windows/recorder.ts";

/** The engine records; its window only asks. */
export const recorderAnswers = answersTo(recorder, {
  says: {
    [IpcChannel.EVENT_LIVE_RECORDER_INFO]: (info) => startedEngine().setLiveRecorderInfo(info),
    [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: ({ recording }) =>
      recording ? startedEngine().startRecord() : startedEngine().stopRecord(),
  },
  asks: { GET_RECORDER_INFO: () => startedEngine().getLiveRecorderInfo() },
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
