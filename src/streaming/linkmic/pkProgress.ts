import { LinkMicRole, PkScoreType, type PkStatus } from "#common/linkmic.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

export const { MULTI_PK } = PkScoreType;

/** Where a contest of several stands; of a contest of two the room itself tells. */
export function setPkStatus(gameType: PkScoreType, pkStatus: PkStatus): void {
  const { linkmic } = rootStore();
  linkmic.updatePkStatus({ pkStatus, pkRemainingTime: 0 });
  startedEngine().LinkMicUpdatePkInfo(gameType, pkStatus, 0, 0);
}

/** Follows the contests of the room. */
export function followMultiPk(wait?: number): void {
  const { linkmic } = rootStore();
  const { linkageRoomId } = linkmic;
  linkmic.pollingPkDetail({
    data: [{ gameType: MULTI_PK, userType: LinkMicRole.ANCHOR, linkageRoomId }],
    ...(wait !== undefined && { option: { wait } }),
  });
}
