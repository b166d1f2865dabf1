import { LinkMicType } from "#common/linkmic.ts";
import { endContest } from "#streaming/linkmic/pkProgress.ts";
import { type IncomingCall, ownId } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

/**
 * Two hosts call each other at the same moment. Both programs keep the same one of the two calls, for which
 * nobody is asked any more: that of the host whose id comes first.
 */

const ofTwo: readonly (LinkMicType | undefined)[] = [LinkMicType.BB, LinkMicType.BB_PK];

/** What becomes of the host's own call now that this one comes from whom he is calling; nothing: he is not. */
export function ownCallBeside({
  userId,
  linkType,
}: Pick<IncomingCall, "userId" | "linkType">): "stays" | "gives way" | undefined {
  const { linkmicType } = rootStore().linkmic;
  if (!ofTwo.includes(linkmicType) || !ofTwo.includes(linkType)) return undefined;
  const { guests = [], invited = [] } = startedSdk().bridge.LinkMicIsInRoom() ?? {};
  if (guests.some(({ user }) => user === userId)) return "stays"; // he has taken it meanwhile
  if (guests.length > 0 || !invited.includes(userId)) return undefined;
  return ownId() < userId ? "stays" : "gives way";
}

/** The contest to which he had invited the other one does not take place. */
export function giveUpOwnContest(): void {
  const { linkmic } = rootStore();
  const { linkmicPkGameInfo: game } = linkmic;
  linkmic.linkmicPkGameInfo = undefined;
  endContest(game);
}
