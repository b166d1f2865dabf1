/*
 * Starts a contest among the host and the guests seated in his room. Guests who have not accepted
 * are put out first, if he agrees; then the service creates the game, and the store, the engine
 * and the polling are told of it in that order. The room id is taken at the start and compared
 * again after the service has answered.
 */
import { DialogResult } from "#common/dialogResult.ts";
import { PkStatus, InviteState } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { kickOtherMember } from "#streaming/linkmic/memberActions.ts";
import { followMultiPk, MULTI_PK, setPkStatus } from "#streaming/linkmic/pkProgress.ts";
import { logLinkmic, TRACE_PAGE } from "#streaming/linkmic/usageEvents.ts";
import { ownId } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The host's button: a contest of all who have taken their seats. */
export async function doStartMultiPk(): Promise<void> {
  const { streaming, linkmic } = rootStore();
  if (linkmic.isContestOn) {
    toast.info("当前正在pk中");
    return;
  }
  const { linkageRoomId } = linkmic;
  if (!linkageRoomId) {
    toast.error("当前状态不允许开始多人PK");
    return;
  }
  // Both an open invitation and one that ran out count as not accepted.
  const waiting = linkmic.linkmicPeersInfo.filter(
    (seat) => seat?.status === InviteState.INVITING || seat?.status === InviteState.TIMEOUT,
  );
  if (waiting.length > 0) {
    const answer = await confirm({
      title: "多人PK提示",
      content: "有主播还未接受邀请，是否直接开始？",
      closable: false,
      okText: "确认",
      showCancel: true,
      cancelText: "取消",
    });
    if (answer !== DialogResult.confirm) return;
    // One answer covers all who wait, so they are put out without a further question each.
    for (const seat of waiting) if (seat) kickOtherMember(seat, seat.index);
    linkmic.cleanPeersWithoutSource();
  }
  try {
    // Read after the clearing above, so those put out are not entered. Empty seats fall away:
    // seats of A, nobody and B give A and B, and anchorIds becomes the host, A, B.
    const seated = linkmic.linkmicPeersInfo.flatMap((seat) => seat?.info?.userId ?? []);
    const game = await linkmicApi.createLinkageGame({
      liveId: textOf(streaming.currentLiveDetail?.id),
      linkageRoomId,
      gameType: MULTI_PK,
      createInfo: JSON.stringify({ anchorIds: [ownId(), ...seated] }),
    });
    // The host may have left or changed rooms during the request; the new game then must not be
    // written into another call.
    if (linkmic.linkageRoomId !== linkageRoomId) return;
    logLinkmic("mlMultiLinkPKCreatePK_CLK", { pkId: game.pkInfo?.gameId }, { page: TRACE_PAGE });
    linkmic.note({ game });
    setPkStatus(MULTI_PK, PkStatus.PkStatus_Preparing);
    followMultiPk();
  } catch (error) {
    toast.error(`开始PK失败, ${textOf((error as Error | undefined)?.message ?? error)}`);
    rendererLogger.error("[linkmic]doStartMultiPk error: ", error);
  }
}
