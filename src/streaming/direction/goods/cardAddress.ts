import { textOf } from "#common/text.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";

/** A material's page, told of the live. Throws for one that is no address. */
export function cardAddress(
  { zdvJumpUrl = "", type }: NonNullable<MaterialEntry["detail"]>,
  liveId = "",
): string {
  // before it is parsed, which would escape the braces
  const address = new URL(zdvJumpUrl.replace("{liveId}", liveId)).href;
  if (address.includes("?")) return address;
  return `${address}?${new URLSearchParams({ bizType: textOf(type), liveId })}`;
}
