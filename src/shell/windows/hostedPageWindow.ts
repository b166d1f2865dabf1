import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { addressOf, remoteAddress } from "#shell/windows/hostedPage.ts";
import { pageInfoOf } from "#shell/windows/windowKey.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import type { PageData } from "#shell/windows/windowTable.ts";

/** An opening that took longer was left lying, not loading. */
const LONGEST_OPENING = 60_000;

export function serveHostedPage(
  { around }: WindowManager,
  window: DesktopWindow,
  data: PageData,
): void {
  const { log, stores } = around;
  log.info(`View_SubPage_iframe_${viewName(addressOf(data))}`);
  // one that cannot be reached is framed by our own, which says so and tries again
  if (remoteAddress(data))
    window.once("load-failed", () => window.load(around.pageAddress(WindowType.IFRAME_MODAL)));

  const { startTime } = (data["customizeConfig"] ?? {}) as PageData;
  if (typeof startTime !== "number") return;
  window.once("ready-to-show", () =>
    log.info(`Perf_Time_Iframe_ReadyToShow_${Date.now() - startTime}`),
  );
  window.once("show", () => {
    const time = Date.now() - startTime;
    if (time <= 0 || time > LONGEST_OPENING) return;
    stores.localStore.set(StoreKey.IFRAME_INTERACTIVE_TIME, time);
    log.info(`Perf_Time_PageInteractiveTime_${WindowType.IFRAME_MODAL}_${time}`);
  });
}

/** The address without its query, which may carry a login. */
function viewName(address: string): string {
  const info = pageInfoOf(address);
  return info ? `${placeOf(address)}_${placeOf(info.url)}_${info.title}` : placeOf(address);
}

function placeOf(address: string): string {
  if (!URL.canParse(address)) return "parse iframe url failed";
  const { origin, pathname } = new URL(address);
  return origin + pathname;
}
