import type { LinkageGame } from "#common/contests.ts";
import { isSameString } from "#common/text.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { dataOf } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { MULTI_PK } from "#streaming/linkmic/pkProgress.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** How a contest of several stands, told by the service itself; never in place of newer news. */
export function takePushedGame(message: PushMessage): void {
  const { gameType, data } = dataOf(message) as { gameType?: unknown; data?: LinkageGame };
  const { linkmic } = rootStore();
  if (!isSameString(gameType, MULTI_PK) || !data || !linkmic.linkageRoomId) return;
  const known = linkmic.linkmicGameInfo?.currentServerTime;
  if (known === undefined || Number(data.currentServerTime) > Number(known))
    linkmic.note({ game: data });
}
