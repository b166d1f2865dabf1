import { textOf } from "#common/textForm.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";

/** A material's page, told of the live. */
export function cardAddress(
  { zdvJumpUrl = "", type }: NonNullable<MaterialEntry["detail"]>,
  liveId = "",
): string {
  const address = zdvJumpUrl.replace("{liveId}", liveId);
  if (address.includes("?")) return address;
  return `${address}?${new URLSearchParams({ bizType: textOf(type), liveId })}`;
}
