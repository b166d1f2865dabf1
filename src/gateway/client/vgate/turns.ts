import type { CallRow } from "#gateway/protocol/call.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";

const calls: readonly CallRow[] = Object.values(gatewayCalls);
const urgent = new Set(calls.flatMap((call) => (call.urgent ? call.api : [])));

/** Chromium has six connections to a host. */
let free = 4;
const waiting: (() => void)[] = [];

/** What a host on the air rests on finds a connection free, however slow the answers to all else are. */
export async function inTurn<Answer>(api: string, send: () => Promise<Answer>): Promise<Answer> {
  if (urgent.has(api)) return send();
  if (free > 0) free--;
  else await new Promise<void>((begin) => waiting.push(begin));
  try {
    return await send();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else free++;
  }
}
