import { pick } from "lodash-es";
import { compareStructural, reaction, runInAction, when } from "mobx";

import { LinkMicType, type RoomGuest } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { ProjectionKind } from "#common/windowType.ts";
import type { LinkMicOutcome } from "#platform/media/protocol.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { createLinkmicScene, showGuest } from "#streaming/linkmic/guestScene.ts";
import { openCallProjection } from "#streaming/linkmic/memberActions.ts";
import { followMultiPk } from "#streaming/linkmic/pkProgress.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { InviteState } from "#streaming/state/callStates.ts";
import { type LinkmicPeer, LinkmicStore } from "#streaming/state/linkmicStore.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { projection } from "#windows/projection.ts";

/**
 * A call belongs to the room, which main holds, and not to the page: one that comes after a lost page takes the
 * call up as it is.
 */

/** What main does not know of a call. */
const FIELDS = [
  "linkmicType",
  "linkmicPkGameInfo",
  "linkmicPeerUserId",
  "linkageRoomId",
  "channelId",
  "linkmicPkStatus",
  "singleLinkmicRoomInfo",
  "singleLinkmicFansInfo",
  "isMultiLinkmicHost",
  "multiLinkmicEntryInfo",
  "isMutedByOther",
  "mutedPeersMap",
  "linkmicGameInfo",
] as const satisfies readonly (keyof LinkmicStore)[];

type KeptSeat = Omit<LinkmicPeer, "source" | "box">;
type KeptCall = Pick<LinkmicStore, (typeof FIELDS)[number]> & {
  readonly seats: readonly (KeptSeat | null)[];
  /** The scene that a window showed on another screen. */
  readonly projected?: string | undefined;
};

/** Before a guest's first picture has told it. */
const USUAL_SIZE = { width: 360, height: 640 };

/** Returns what ends it. */
export function keepCall({ linkmic }: RootStore): () => void {
  return reaction(
    () =>
      (linkmic.linkmicType !== undefined || linkmic.incomingCallInfo !== undefined) && {
        ...pick(linkmic, FIELDS),
        seats: linkmic.linkmicPeersInfo.map((seat) => {
          const { source: _, box: __, ...kept } = seat ?? {};
          return seat ? kept : null;
        }),
        projected: linkmic.linkmicProjectionScene && linkmic.linkmicScene?.id,
      },
    (call) => {
      if (call) localStore.set(StoreKey.CURRENT_CALL, call);
      else localStore.delete(StoreKey.CURRENT_CALL);
    },
    { equals: compareStructural },
  );
}

/** Gives false when nothing is known of the call, or nobody is left to talk with. */
export function takeUpCall(
  streamSdk: StreamSdk,
  { guests = [], invited = [] }: Pick<LinkMicOutcome, "guests" | "invited">,
): boolean {
  const call = localStore.get(StoreKey.CURRENT_CALL) as KeptCall | undefined; // as `keepCall` has it
  if (call?.linkmicType === undefined) return false;
  const { streaming, linkmic } = rootStore();
  const { seats, projected, ...fields } = call;
  runInAction(() => {
    Object.assign(linkmic, fields);
    linkmic.linkmicPeersInfo = seats.map((seat) => seat ?? undefined);
    meet(guests, invited);
  });
  if (!linkmic.isForSeveral && guests.length + invited.length === 0) return false;
  streamSdk.SetLinkMicType(call.linkmicType);
  if (call.linkmicType === LinkMicType.BB_MULTI_PK) followMultiPk();
  else linkmic.checkPollingPkStatus();
  // the guests stand beside the preview
  void when(() => streaming.displayPreview !== undefined).then(() => {
    if (streaming.streamSdk !== streamSdk || linkmic.linkmicType === undefined) return;
    createLinkmicScene();
    for (const { user } of guests) {
      const { width, height } =
        linkmic.linkmicPeersInfo[linkmic.indexOfUser(user)]?.size ?? USUAL_SIZE;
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
  for (const [index, { info } = {}] of linkmic.linkmicPeersInfo.entries())
    if (info && !expected.has(info.pushUserId ?? info.userId))
      linkmic.onUserLeft(index, { needPreserveInfo: linkmic.isContestOn });
  for (const { user, seat, muted } of guests) {
    const known = linkmic.indexOfUser(user);
    const info = { userId: user, userNick: user, avatar: avatarAddress(user) };
    if (known < 0) linkmic.setSeat(seat, { info, muted });
    else linkmic.setSeat(known, { status: InviteState.NULL });
  }
}
