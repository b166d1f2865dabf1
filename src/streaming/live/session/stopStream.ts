import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { denyCall } from "#streaming/linkmic/answerCall.ts";
import { stopLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { openFooterSurveys } from "#streaming/live/footerSurveys.ts";
import { endHotStreamDegrade } from "#streaming/live/session/hotStreamDegrade.ts";
import { buildLiveReview } from "#streaming/live/session/liveReview.ts";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { liveSession } from "#streaming/state/liveSession.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

export const PUSH_ANSWERS_IN = 40_000;

/** The sound of a video, kept beside the stores for one live: source name, "_", perhaps a tag. */
const SEPARATED_SOUND = /_[^/]*\.aac$/;

/** Ends the push and leaves the live as it is. The engine's "stopped" completes it. */
export function tryStopStream(reason: StopStreamReason): void {
  rendererLogger.info("[footer]tryStopStream start");
  liveSession.afterStop(undefined);
  endHotStreamDegrade();
  const { streaming } = rootStore();
  const streamSdk = startedSdk();
  streamSdk.setLycAntiPiracyServiceEnable({ enable: false });
  streamSdk.setLycInitAntiHangUpEnable({ enable: false });
  removeSeparatedSounds();
  const isStreaming = streamSdk.checkIsStreaming();
  rendererLogger.info("[footer]tryStopStream checkIsStreaming result ", isStreaming);
  liveSession.clearCountdown();
  if (!isStreaming) {
    liveSession.clearWait();
    // everybody who waits for the end hears of it
    streamSdk.streamStateHandler({ state: StreamingState.STREAMING_STOPPED });
    buildLiveReview();
    liveSession.end();
    return;
  }
  liveSession.expectState(StreamingState.STREAMING_STOPPED, PUSH_ANSWERS_IN, () => {
    toast.error("结束推流失败，请稍后重试", PUSH_NOTICE);
    liveSession.end();
  });
  void denyCall("notStreaming"); // whoever rings need not wait
  stopLinkmic(HangupCode.E_HANGUP_CODE_ALL_BY_SELF);
  streaming.stopStream(reason);
  openFooterSurveys();
  rendererLogger.info("[footer]tryStopStream succ");
}

function removeSeparatedSounds(): void {
  const folder = appInfo.userDataFolder;
  try {
    for (const name of files.list(folder))
      if (SEPARATED_SOUND.test(name)) files.remove(`${folder}/${name}`);
  } catch (error) {
    rendererLogger.info("[footer]separated sounds stay", error);
  }
}
