import { observable } from "mobx";

import { LiveRoomStatus } from "#common/live.ts";
import { NetworkState } from "#common/stream.ts";
import { StreamingUiState, uiStateOf } from "#common/streamState.ts";
import { running } from "#streaming/sdk/programme.ts";
import { hostUnheard } from "#streaming/state/microphone.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { type LineLoss, type StreamWords, wordsOfStream } from "#streaming/state/wordsOfStream.ts";

const OFF: readonly unknown[] = [StreamingUiState.STOPPED, StreamingUiState.ERROR];

/** What the push has said of its trouble, beside main's record that there is some. */
export const pushTrouble = observable<{ isOwnFault: boolean; loss: LineLoss | undefined }>(
  { isOwnFault: false, loss: undefined },
  {},
  { deep: false },
);

function stillBy() {
  if (onAir.isMainStill) return "program";
  if (!onAir.isInterrupted) return undefined;
  return pushTrouble.isOwnFault ? "sender" : "line";
}

/** Now. Whoever reads it in a component or reaction follows it. */
export function streamWords(): StreamWords {
  const live = rootStore().streaming.currentLiveDetail;
  const { push, network } = running();
  // a start is under way until the stream runs: nobody has paused yet
  const isOff = OFF.includes(uiStateOf(push)) && !onAir.isBusy;
  return wordsOfStream({
    isSeen: onAir.isSeen,
    stillBy: stillBy(),
    isPaused: live?.roomStatus === LiveRoomStatus.LIVING && isOff,
    isPrivate: live?.onlyPrivacy === true,
    unheard: hostUnheard(),
    loss: pushTrouble.loss,
    isConnected: network < NetworkState.OVLIVE_NETWORK_NONE,
  });
}
