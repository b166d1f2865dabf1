import type { LinkMicType } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const PANEL_PAGE = "Page_OrvessaLiveWatch_On";
export const TRACE_PAGE = "Page_Trace_Anchor_Live";
const CLICK = "2101";
const SHOWN = "2201";

/** What every usage event of a call carries. */
export function getLinkmicLogParams(type?: LinkMicType) {
  const { streaming, linkmic } = rootStore();
  return {
    account_id: localStore.get(StoreKey.LOGIN_ID),
    live_id: streaming.currentLiveDetail?.id,
    linktype: type === undefined ? "" : LINKMIC_TYPE_INFO[type].linkmicType,
    link_token: "",
    channel_id: linkmic.channelId,
  };
}

/** Of the running call unless the details name another type. */
export function logLinkmic(
  event: string,
  details: object = {},
  {
    type = rootStore().linkmic.linkmicType,
    page = PANEL_PAGE,
    isExposure = false,
  }: { type?: LinkMicType | undefined; page?: string; isExposure?: boolean } = {},
): void {
  startedEngine().sendPureLog(
    {
      event_id: isExposure ? SHOWN : CLICK,
      page_name: page,
      arg1: event,
      monitor_map_info: { ...getLinkmicLogParams(type), ...details },
    },
    "PageButtonClicked",
  );
}
