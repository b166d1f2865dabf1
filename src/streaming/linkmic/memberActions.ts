/*
 * Carries out what a host asks of a running call: muting, leaving, putting a guest out, inviting
 * and projecting. State is read from rootStore when an action runs. For a guest's seat the engine
 * is asked first, and the store follows only once the engine reports success, so after a refusal
 * the panels still show the old state. Leaving goes through stopLinkmic and inviting through
 * openLinkmicList instead.
 */
import { DialogResult } from "#common/dialogResult.ts";
import { LinkMicType } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import { ProjectionKind, WindowType } from "#common/windowType.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { recordProjectionClick } from "#renderer/base/usageRecords.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { openLinkmicList } from "#streaming/linkmic/openList.ts";
import { switchMicrophone } from "#streaming/linkmic/ownVoice.ts";
import { stopLinkmic } from "#streaming/linkmic/stopLinkmic.ts";
import { logLinkmic } from "#streaming/linkmic/usageEvents.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import type { LinkmicPeer } from "#streaming/state/linkmicStore.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { projection } from "#windows/projection.ts";

/** What the host can do in a call, whichever panel he does it on. */

/** Whoever was muted by another host asks the room to be heard again. */
export function toggleMuteMyself(): void {
  const { linkmic } = rootStore();
  const isOn = linkmic.multiLinkmicLocalVoiceEnabled;
  logLinkmic(isOn ? "mlLinkControlPanel_MicClose_CLK" : "mlLinkControlPanel_MicOpen_CLK", {
    control_object: "self",
  });
  // Closing works through the microphone itself. Opening touches it only if it is closed: a host
  // whom another has muted may have an open microphone, and then only the request to the room
  // below is needed.
  if (isOn || !isMicrophoneOpen()) switchMicrophone(!isOn);
  // Going silent ends here, and so does opening when nobody else had muted him.
  if (isOn || !linkmic.isMutedByOther) return;
  const outcome = startedEngine().LinkMicMuteSelf(false);
  if (outcome?.ret) linkmic.updateLocalVoiceEnabled(true);
  else toast.error(`静音失败:${textOf(outcome?.ret_code)}`);
}

/**
 * Turns the mute of one seat over. In a BB_MULTI call only the host of the room may do so; other
 * types have no such condition here.
 */
export function toggleMuteOtherMember({ info, muted }: LinkmicPeer, index: number): void {
  const { linkmic } = rootStore();
  const { linkmicType, isMultiLinkmicHost } = linkmic;
  if (!info || (linkmicType === LinkMicType.BB_MULTI && !isMultiLinkmicHost)) return;
  const isContest = linkmicType === LinkMicType.BB_MULTI_PK;
  const outcome = startedEngine().LinkMicMuteRemote(info.userId, !muted, isContest);
  if (!outcome?.ret) {
    toast.error(`静音失败:${textOf(outcome?.ret_code)}`);
    return;
  }
  // The seat changes only after the engine has agreed. A contest also keeps the mute by user id,
  // in a new map that carries the other entries over.
  linkmic.setSeat(index, { muted: !muted });
  if (isContest) linkmic.note({ mutedPeers: { ...linkmic.mutedPeersMap, [info.userId]: !muted } });
}

/**
 * Anything but the confirm button counts as a no.
 */
async function isSure(content: string): Promise<boolean> {
  const options = { content, okText: "确定", showCancel: true, cancelText: "取消" };
  return (await confirm(options)) === DialogResult.confirm;
}

export async function leaveRoom(): Promise<void> {
  if (!(await isSure("确定要结束连麦么？"))) return;
  // Role and type are read before the call is stopped, so the event tells of the call he left,
  // even if stopping changes the store.
  const { isMultiLinkmicHost, linkmicType: type } = rootStore().linkmic;
  stopLinkmic(HangupCode.E_HANGUP_CODE_ALL_BY_SELF);
  const event = isMultiLinkmicHost ? "CloseAll" : "OnlyLeave";
  logLinkmic(`mlLinkControlPanel_${event}_CLK`, {}, { type });
}

export async function askToKick(seat: LinkmicPeer, index: number): Promise<void> {
  if (await isSure("确定将他踢出连麦么？")) kickOtherMember(seat, index);
}

/**
 * Puts a guest out without a question. askToKick asks about one guest first, while doStartMultiPk
 * asks once for all who are waiting and then calls this for each of them.
 */
export function kickOtherMember({ info, source }: LinkmicPeer, index: number): void {
  const { linkmic } = rootStore();
  if (!info || !linkmic.isMultiLinkmicHost) return;
  logLinkmic("mlLinkControlPanel_HangUp_CLK", { control_object: "other" });
  try {
    const outcome = startedEngine().LinkMicKickUser(info.userId);
    if (!outcome?.ret) {
      // With no outcome at all there is no code to show, so the message stands alone.
      const code = outcome ? `: ${outcome.ret_code}` : "";
      toast.error(`结束连麦失败${code}`);
      return;
    }
    toast.success(`已挂断：${textOf(info.userNick)}`);
    // A guest without a source has no frames to unregister. The seat is given up last, after the
    // engine has let go of him.
    if (source) startedEngine().LinkMicRemoveVideoFrameSource(info.userId, source.bridge);
    linkmic.onUserLeft(index);
  } catch (error) {
    rendererLogger.error("[Linkmic] kickPeerUser error", error);
  }
}

/** Opens the list of hosts for that seat. */
export function inviteSomeone(targetIndex: number): void {
  const { linkmic } = rootStore();
  if (!linkmic.isMultiLinkmicHost) {
    toast.error("非主持人无法邀请");
    return;
  }
  // No source is passed, so openLinkmicList skips the refusal meant for a host already in a call,
  // and the given targetIndex is used instead of the first free seat.
  const { linkmicType: type, multiLinkmicEntryInfo: entryInfo } = linkmic;
  openLinkmicList({
    type: WindowType.LINKMIC_LIST,
    mountData: { type, targetIndex, entryInfo, allowRelink: true },
  });
}

/** The call in a window of its own, for another screen. */
export function doLinkmicProjection(): void {
  recordProjectionClick(ProjectionKind.LINKMIC);
  openCallProjection();
}

/**
 * Opens the projection without recording a click. With no scene for the call there is nothing to
 * show, and it does nothing.
 */
export function openCallProjection(): void {
  const { linkmicScene } = rootStore().linkmic;
  if (!linkmicScene) return;
  openWindow(projection, { type: ProjectionKind.LINKMIC, id: linkmicScene.id, name: "连麦投屏" });
}
