import { runInAction, when } from "mobx";

import { LinkMicType, PkStatus, type RoomGuest, InviteState } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { ProjectionKind } from "#common/windowType.ts";
import type { CallRoom } from "#platform/media/programme/call.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  createLinkmicScene,
  removeLeftPictures,
  showGuest,
} from "#streaming/linkmic/guestScene.ts";
import { openCallProjection } from "#streaming/linkmic/memberActions.ts";
import { followMultiPk, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { endCall } from "#streaming/linkmic/stopLinkmic.ts";
import { running } from "#streaming/sdk/programme.ts";
import { HangupCode } from "#streaming/state/callStates.ts";
import { sendReports } from "#streaming/state/contestReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { projection } from "#windows/projection.ts";

/** Before a guest's first picture has told it. */
const USUAL_SIZE = { width: 360, height: 640 };

/** A page begins with the call that main has in its record, as it does with the programme. */
export function takeUpCall(): void {
  const { linkmic } = rootStore();
  const { room } = running().call;
  if (room.isInRoom && linkmic.linkmicType === undefined) enterAnsweredCall();
  const wasInCall =
    linkmic.linkmicType !== undefined ||
    linkmic.incomingCallInfo !== undefined ||
    localStore.isOn(StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS);
  if (room.isInRoom && goOn(room)) return;
  if (room.isInRoom || wasInCall) {
    endCall(HangupCode.E_HANGUP_CODE_BY_SELF);
    // the others have ended it while there was no page
    if (!room.isInRoom && room.ringing.length === 0) toast.success("连麦已结束");
    removeLeftPictures();
  }
  void sendReports(linkmic);
}

/** Gives false when nothing is known of the call, or nobody is left to talk with. */
function goOn({ guests, invited }: CallRoom): boolean {
  const { streaming, linkmic } = rootStore();
  const { linkmicType: type } = linkmic;
  if (type === undefined) return false;
  const streamSdk = startedEngine();
  const { projected } = linkmic.notes;
  runInAction(() => meet(guests, invited));
  if (!linkmic.isForSeveral && guests.length + invited.length === 0) return false;
  streamSdk.SetLinkMicType(type);
  if (type === LinkMicType.BB_MULTI_PK) followMultiPk();
  else linkmic.checkPollingPkStatus();
  // the guests stand beside the preview
  void when(() => streaming.displayPreview !== undefined).then(() => {
    if (streaming.streamSdk !== streamSdk || linkmic.linkmicType === undefined) return;
    createLinkmicScene();
    for (const { user } of guests) {
      const { width, height } = linkmic.notes.seats[linkmic.indexOfUser(user)]?.size ?? USUAL_SIZE;
      showGuest(user, width, height);
    }
    if (projected === undefined) return;
    closeWindow(projection, { id: projected, type: ProjectionKind.LINKMIC });
    openCallProjection();
  });
  return true;
}

/** Who has come, who has gone and who has refused while there was no page. */
function meet(guests: readonly RoomGuest[], invited: readonly string[]): void {
  const { linkmic } = rootStore();
  const expected = new Set([...guests.map(({ user }) => user), ...invited]);
  for (const [index, seat] of linkmic.notes.seats.entries())
    if (seat?.info && !expected.has(seat.info.pushUserId ?? seat.info.userId))
      linkmic.onUserLeft(index, { needPreserveInfo: linkmic.isContestOn });
  for (const { user, seat, muted } of guests) {
    const known = linkmic.indexOfUser(user);
    const info = { userId: user, userNick: user, avatar: avatarAddress(user) };
    if (known < 0) linkmic.setSeat(seat, { info, muted });
    else linkmic.setSeat(known, { status: InviteState.NULL });
  }
}

/** The service has let him into the call that he has taken. Gives whether there is something to show. */
export function enterAnsweredCall(): boolean {
  const { linkmic } = rootStore();
  const { incomingCallInfo: call } = linkmic;
  if (!call) return true;
  const { ext, linkType, userId } = call;
  linkmic.note({
    asked: undefined,
    contestRoom: textOf(ext["linkageRoomId"]),
    peer: userId,
    ...(linkType === LinkMicType.BB_PK && { contest: { pkId: ext["pkId"] as string | number } }),
  });
  linkmic.updateLinkmicType(linkType);
  if (linkType !== LinkMicType.BB_MULTI_PK) return true;
  if (!linkmic.linkageRoomId) {
    toast.error("没有找到对应的连麦房间");
    return false;
  }
  startedEngine().SetLinkMicType(LinkMicType.BB_MULTI_PK);
  setPkStatus(MULTI_PK, PkStatus.PkStatus_BeforePreparing);
  followMultiPk();
  return true;
}
