import { textOf } from "#common/text/textForm.ts";

/** What the service's analytics script offers, once it has loaded. */
interface Analytics {
  record(key: string, type: "CLK" | "EXP", query: string, method: "GET"): void;
}

/** A click, or something that was shown. Lost without the script. */
export function recordAnalytics(
  key: string,
  parameters: Readonly<Record<string, unknown>> = {},
  isClick = true,
): void {
  const { tallyx } = globalThis as { tallyx?: Analytics };
  const query = Object.entries(parameters).map(([name, value]) => {
    const text = typeof value === "object" ? JSON.stringify(value) : textOf(value);
    return `${name}=${encodeURIComponent(text)}`;
  });
  tallyx?.record(key, isClick ? "CLK" : "EXP", query.join("&"), "GET");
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

/** The script takes the commands when it comes. */
function queue(action: string, ...parameters: unknown[]): void {
  const page = globalThis as { tallyx_queue?: { action: string; arguments: unknown[] }[] };
  page.tallyx_queue ??= [];
  page.tallyx_queue.push({ action, arguments: parameters });
}
