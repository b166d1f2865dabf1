import { isMarketplaceOrigin } from "#common/settings.ts";
import { REPLY_PREFIX } from "#gateway/protocol/hostedPage.ts";

export const FRAME_ID = "hosted-page";

const frame = () => document.querySelector<HTMLIFrameElement>(`#${FRAME_ID}`);

/**
 * To the page in this window's frame, and only while it is the one that was opened: what we tell it of the
 * machine is nobody else's business.
 */
export function postToPage(address: string, message: unknown): void {
  if (URL.canParse(address)) frame()?.contentWindow?.postMessage(message, new URL(address).origin);
}

export const replyToPage = (address: string, name: string, data: unknown) =>
  postToPage(address, { type: REPLY_PREFIX + name, data });

/** A page of the service, in this window's own frame. */
export function isFromPage({ origin, source }: MessageEvent): boolean {
  return source !== null && source === frame()?.contentWindow && isMarketplaceOrigin(origin);
}
