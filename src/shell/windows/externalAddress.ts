import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";

import open from "open";

import { isWebAddress } from "#shell/windows/hostedPage.ts";
import type { WindowSurroundings } from "#shell/windows/windowSurroundings.ts";

/** In milliseconds: a browser that ends badly later than this has been seen before. */
const FAILS_WITHIN = 10_000;

/**
 * Shows an address in the system's browser; where there is none, or it does not start, the host is told. Pages choose
 * the address, and one of another kind could start a program.
 */
export async function openExternalUrl(
  { sendEvent, warn }: Pick<WindowSurroundings, "sendEvent" | "warn">,
  address: string,
): Promise<void> {
  try {
    if (!isWebAddress(address)) throw new Error("no address of the web");
    const opener = await open(address);
    const isOver = sleep(FAILS_WITHIN, [0], { ref: false });
    const [code] = (await Promise.race([once(opener, "exit"), isOver])) as [number | null];
    if (code) throw new Error(`It ended with ${code}.`);
  } catch {
    warn("无法打开浏览器，请检查系统的默认浏览器");
    sendEvent("zdv_open_url_fail", { et: "OTHER", url: address, env: "main" });
  }
}
