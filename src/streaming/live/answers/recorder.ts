import { IpcChannel } from "#common/ipcChannel.ts";
import { running } from "#streaming/sdk/programme.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { engine } from "#streaming/state/engine.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { recorder } from "#windows/recorder.ts";

/** The engine records; its window only asks. */
export const recorderAnswers = answersTo(recorder, {
  says: {
    [IpcChannel.EVENT_LIVE_RECORDER_INFO]: (info) => engine().setLiveRecorderInfo(info),
    [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: ({ recording }) =>
      recording ? engine().startRecord() : engine().stopRecord(),
  },
  asks: { GET_RECORDER_INFO: () => engine().getLiveRecorderInfo() },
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
