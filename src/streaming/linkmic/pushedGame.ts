import { IpcChannel } from "#common/ipcChannel.ts";
import { isSameString } from "#common/text.ts";
import type { LinkageGame } from "#gateway/protocol/calls/linkMic.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { dataOf } from "#renderer/remote/liveMessages/dispatch.ts";
import { MULTI_PK } from "#streaming/linkmic/pkProgress.ts";
import type { Answer } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** How a contest of several stands, told by the service itself; never in place of newer news. */
export const pushedGames: readonly Answer[] = [
  {
    way: "envelope",
    event: IpcChannel.EVENT_BM_LIVE_LINKAGE_GAME,
    act(message) {
      const { gameType, data } = dataOf((message ?? {}) as PushMessage) as {
        gameType?: unknown;
        data?: LinkageGame;
      };
      const { linkmic } = rootStore();
      if (!isSameString(gameType, MULTI_PK) || !data || !linkmic.linkageRoomId) return;
      const known = linkmic.linkmicGameInfo?.currentServerTime;
      if (known === undefined || Number(data.currentServerTime) > Number(known))
        linkmic.linkmicGameInfo = data;
    },
  },
];
