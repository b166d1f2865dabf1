import open from "open";

import { isWebAddress } from "#shell/windows/hostedPage.ts";
import type { WindowSurroundings } from "#shell/windows/windowSurroundings.ts";

/**
 * Shows an address in the system's browser; false when that failed. Pages choose the address, and
 * one of another kind could start a program.
 */
export async function openExternalUrl(
  { sendEvent }: Pick<WindowSurroundings, "sendEvent">,
  address: string,
): Promise<boolean> {
  try {
    if (!isWebAddress(address)) throw new Error("no address of the web");
    await open(address);
    return true;
  } catch {
    sendEvent("zdv_open_url_fail", { et: "OTHER", url: address, env: "main" });
    return false;
  }
}
