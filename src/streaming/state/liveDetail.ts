import type { LiveDetail } from "#common/live.ts";
import { safeJsonParse } from "#renderer/base/json.ts";

/** From the service's text; nothing when it names no live. */
export function parseLiveDetail(text: string | undefined): LiveDetail | undefined {
  const live = safeJsonParse(text) as LiveDetail | undefined;
  return live?.id ? live : undefined;
}
