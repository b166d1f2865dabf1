import type { HangupCode } from "#common/linkmic/hangupCode.ts";

/** Ends the call with other hosts; there is none yet. */
export function stopLinkmic(_reason: HangupCode): void {}
