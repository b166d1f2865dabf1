/*
 * Ends calls in two stages: stopLinkmic reports the wish, and endCall does the work on the engine
 * and the store. endCall leaves the room first, then closes a contest, and clears the record last,
 * because the earlier steps still read it.
 */
import { LinkMicType, PkStatus } from "#common/linkmic.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { callHappened } from "#streaming/linkmic/calls.ts";
import { tellSilence } from "#streaming/linkmic/ownVoice.ts";
import { MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import type { HangupCode } from "#streaming/state/callStates.ts";
import { endContest } from "#streaming/state/contestProgress.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Ends the call, whatever its kind. */
export const stopLinkmic = (code: HangupCode): void => callHappened({ what: "hungUp", code });

/** What goes wrong with one of several guests ends nothing. */
export function hangupSingleLinkmic(code: HangupCode): void {
  if (!rootStore().linkmic.isForSeveral) stopLinkmic(code);
}

/** Nothing of it stays, even when the room cannot be left in order. */
export function endCall(code: HangupCode): void {
  const { linkmic } = rootStore();
  const streamSdk = startedEngine();
  // Taken out before the record is cleared; the type is needed even after that.
  const { linkmicType: type, isMultiLinkmicHost, linkmicPkGameInfo: game } = linkmic;
  const isInRoom = streamSdk.LinkMicIsInRoom();
  rendererLogger.info(
    "[Linkmic]stopLinkmic",
    isInRoom,
    type,
    isMultiLinkmicHost,
    JSON.stringify(game),
  );
  // A call for one is released by either side. In a room for several the host releases it, while a
  // guest just leaves and the others stay.
  const isOwner = type !== undefined && (!linkmic.isForSeveral || isMultiLinkmicHost);
  const outcome = !isInRoom
    ? undefined
    : isOwner
      ? streamSdk.LinkMicReleaseRoom(code)
      : streamSdk.LinkMicLeaveRoom(code);
  // Has to come before clearLinkmicStatus, while the record still has the contest.
  if (type === LinkMicType.BB_PK) endContest(linkmic);
  if (type === LinkMicType.BB_MULTI_PK) {
    setPkStatus(MULTI_PK, PkStatus.PkStatus_Ending);
    linkmic.resetPkData();
  }
  // Undefined when the engine was in no room, and then the host reads neither success nor failure.
  if (outcome) {
    rendererLogger.info("[Linkmic]LinkMicReleaseRoom or LinkMicLeaveRoom ret", outcome);
    if (outcome.ret) {
      toast.success("连麦已结束");
      rendererLogger.info("[Linkmic]连麦已结束");
    } else toast.error(`结束连麦失败: ${outcome.ret_code}`);
  }
  linkmic.clearLinkmicStatus();
  if (type !== undefined) tellSilence();
  updateAudioPlayoutLinkmicStatus(false); // also after a call that was taken and never began
  streamSdk.SetLinkMicType(LinkMicType.NULL);
}
