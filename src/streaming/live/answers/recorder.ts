import { IpcChannel } from "#common/ipcChannel.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { recorder } from "#windows/recorder.ts";

const streamSdk = () => rootStore().streaming.streamSdk;

/** The engine records; its window only asks. */
export const recorderAnswers = answersTo(recorder, {
  says: {
    [IpcChannel.EVENT_LIVE_RECORDER_INFO]: (info) => streamSdk()?.setLiveRecorderInfo(info),
    [IpcChannel.EVENT_LIVE_RECORDER_TOGGLE]: ({ recording }) =>
      recording ? streamSdk()?.startRecord() : streamSdk()?.stopRecord(),
  },
  asks: { GET_RECORDER_INFO: () => streamSdk()?.getLiveRecorderInfo() },
});
