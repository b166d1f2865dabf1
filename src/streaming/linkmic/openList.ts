import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType, PkStatus } from "#common/linkmic.ts";
import type { MultiLinkEntry } from "#common/linkmic.ts";
import { isValueOf, type Fields, fieldsOf, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { openWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { getLinkMicUnavailableReason, refusalCodes } from "#streaming/linkmic/unavailableReason.ts";
import { logLinkmic } from "#streaming/linkmic/usageEvents.ts";
import type { LinkmicStore } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { linkmicList } from "#windows/linkmicList.ts";

const { BC, BB_MULTI, BB_MULTI_PK } = LinkMicType;

/** The list of people whom the host can call now; else he reads why there is none. */
export function openLinkmicList({ source, type, mountData }: Fields): void {
  const wish = fieldsOf(mountData);
  const isFromTools = source === "interaction";
  const wanted = Number(wish["type"]);
  const linkType = isValueOf(LinkMicType, wanted) ? wanted : undefined;
  const { streaming, linkmic } = rootStore();
  const isInOther = isFromTools && linkType !== BC && linkmic.linkmicType !== undefined;
  const obstacle = isInOther ? refusalInCall(linkmic, linkType) : undefined;
  if (obstacle) {
    toast.warning(obstacle);
    return;
  }
  const isMultiFromTools = isFromTools && linkType === BB_MULTI;
  if (isMultiFromTools) logLinkmic("Button-more_multiLink_CLK", {}, { type: linkType });
  const refusal = getLinkMicUnavailableReason(streaming, true);
  if (refusal) {
    toast.error(refusal);
    const code = refusalCodes[refusal];
    if (isMultiFromTools) logLinkmic("callLinkPanelError", { code }, { type: linkType });
    return;
  }
  if (type !== WindowType.LINKMIC_LIST) return;
  const seat = {
    type: linkType,
    targetIndex: Number(wish["targetIndex"] ?? firstFreeSeat(linkmic)),
    entryInfo: wish["entryInfo"] as MultiLinkEntry | undefined,
  };
  // one that is open only comes to the front by the wish to open it
  tellWindow(linkmicList, IpcChannel.EVENT_LINKMIC_UPDATE_TARGET_INVITE_INDEX, seat);
  openWindow(linkmicList, { ...wish, ...seat });
  if (isMultiFromTools) logLinkmic("mlLinkPanelExp", {}, { type: linkType, isExposure: true });
}

/** For whoever is called from the tools: on a taken seat he would put out the guest who has it. */
function firstFreeSeat({
  linkmicPeersInfo: seats,
}: Pick<LinkmicStore, "linkmicPeersInfo">): number {
  const free = seats.findIndex((seat) => textOf(seat?.info?.userId) === "");
  return free === -1 ? seats.length : free;
}

/** Why a host who is in a call already gets no list of people for another. */
function refusalInCall(
  linkmic: Pick<
    LinkmicStore,
    "isMultiLinkmicHost" | "linkmicType" | "linkmicPkStatus" | "linkmicPeersInfo" | "seats"
  >,
  wanted: LinkMicType | undefined,
): string | undefined {
  const { linkmicType: current, linkmicPeersInfo: seats } = linkmic;
  if (wanted === BB_MULTI_PK) {
    if (!linkmic.isMultiLinkmicHost) return "非房主无法邀请";
    if (current !== BB_MULTI_PK) return "当前多人PK中，暂不支持切换其他连麦模式";
    if (linkmic.linkmicPkStatus?.pkStatus !== PkStatus.PkStatus_BeforePreparing)
      return "当前PK进行中，无法邀请其他用户";
    const seated = seats.filter((seat) => textOf(seat?.info?.userId) !== "");
    return seated.length >= linkmic.seats ? "当前多人PK人数已满" : undefined;
  }
  if (seats.length === 0) return undefined;
  return wanted === current ? "已在连麦中" : "当前连麦中，暂不支持切换其他连麦模式";
}
