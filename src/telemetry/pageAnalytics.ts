import { textOf } from "#common/text.ts";

/** Pages and Node have it alike. */
declare const console: { log(...data: unknown[]): void };

/** What the service's analytics script offers, once it has loaded. */
export interface AnalyticsScript {
  record(key: string, type: "CLK" | "EXP", query: string, method: "GET" | "POST"): void;
}

/** Named like the script's operations; the script takes them from its queue when it comes. */
export interface AnalyticsCommand {
  action: string;
  arguments: unknown[];
}

const page = globalThis as {
  tallyx?: AnalyticsScript;
  tallyx_queue?: AnalyticsCommand[];
  /** Where in the service's map of pages this one stands. */
  amberlog?: { kpt_ab?: readonly unknown[]; kptAb?: readonly unknown[] };
};

export const analyticsScript = () => page.tallyx;
export const positionPair = () => page.amberlog?.kpt_ab ?? page.amberlog?.kptAb;

/** A click, or something that was shown. What a page tells at its start waits for the script. */
export function recordAnalytics(
  key: string,
  parameters: Readonly<Record<string, unknown>> = {},
  isClick = true,
): void {
  const query = Object.entries(parameters).map(([name, value]) => {
    const text = typeof value === "object" ? JSON.stringify(value) : textOf(value);
    return `${name}=${encodeURIComponent(text)}`;
  });
  const record = [key, isClick ? "CLK" : "EXP", query.join("&"), "GET"] as const;
  try {
    if (page.tallyx) page.tallyx.record(...record);
    else queue("tallyx.record", ...record);
  } catch (error) {
    console.log("amberlog error", error);
  }
}

/** Adds to the extra data of the page's records. */
export function appendPageData(fields: Readonly<Record<string, unknown>>): void {
  queue("tallyx.appendMetaInfo", "tallyx-exdata", fields);
}

/** The page has been opened, by this account. */
export function sendPageView(loginId: string): void {
  queue("tallyx.setMetaInfo", "tallyx-exinfo", `uidtallyx=${loginId}`);
  queue("tallyx.sendPV", { is_auto: false }, {});
}

function queue(action: string, ...parameters: unknown[]): void {
  page.tallyx_queue ??= [];
  page.tallyx_queue.push({ action, arguments: parameters });
}
