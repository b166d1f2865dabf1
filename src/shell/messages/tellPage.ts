import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import type { MainNews } from "#windows/mainContract.ts";

/** A window that is not there, or no longer, hears nothing. */
export function tellPage<Channel extends keyof MainNews>(
  window: DesktopWindow | undefined,
  channel: Channel,
  given: MainNews[Channel],
): void {
  if (window && !window.isDestroyed) window.send(channel, given);
}
