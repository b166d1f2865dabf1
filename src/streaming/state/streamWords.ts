import { LiveRoomStatus } from "#common/live.ts";
import { StreamingUiState, uiStateOf } from "#common/streamState.ts";
import { running } from "#streaming/sdk/programme.ts";
import { hostUnheard } from "#streaming/state/microphone.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { type StreamWords, wordsOfStream } from "#streaming/state/wordsOfStream.ts";

const OFF: readonly unknown[] = [StreamingUiState.STOPPED, StreamingUiState.ERROR];

/** Now. Whoever reads it in a component or reaction follows it. */
export function streamWords(): StreamWords {
  const live = rootStore().streaming.currentLiveDetail;
  // a start is under way until the stream runs: nobody has paused yet
  const isOff = OFF.includes(uiStateOf(running().push)) && !onAir.isBusy;
  return wordsOfStream({
    isSeen: onAir.isSeen,
    stillBy: onAir.isMainStill ? "program" : onAir.isInterrupted ? "line" : undefined,
    isPaused: live?.roomStatus === LiveRoomStatus.LIVING && isOff,
    isPrivate: live?.onlyPrivacy === true,
    unheard: hostUnheard(),
  });
}
