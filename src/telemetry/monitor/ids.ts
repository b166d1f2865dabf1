import { getUrl } from "#telemetry/monitor/pageInfo.ts";

/** A number for a page view, a page's life or a user without a name. */
export function generateRandomId(): number {
  return murmurHash(getUrl() + crypto.randomUUID() + Date.now());
}

export function getRandomNum(count = 1, radix = 16): string {
  const digit = () => Math.floor(Math.random() * radix).toString(radix);
  return Array.from({ length: count }, digit).join("");
}

const FIRST = 1000;
const LAST = 10_000;
let counter = FIRST;

/** By which the service finds a call in its own logs; for plugins that watch calls. */
export function genTraceId(): string {
  const count = counter;
  counter = counter === LAST ? FIRST : counter + 1;
  return `${getRandomNum(8)}${Date.now()}${count}${getRandomNum(1)}${getRandomNum(4)}`;
}

const rotated = (value: number, by: number) => (value << by) | (value >>> (32 - by));
const mixed = (block: number) => Math.imul(rotated(Math.imul(block, 0xcc9e2d51), 15), 0x1b873593);

/** MurmurHash3 for 32 bits: the form in which the service expects such numbers. */
export function murmurHash(text: string): number {
  const bytes = new TextEncoder().encode(text);
  const data = new DataView(bytes.buffer);
  const whole = bytes.length - (bytes.length % 4);
  let hash = 0;
  for (let at = 0; at < whole; at += 4)
    hash = Math.imul(rotated(hash ^ mixed(data.getUint32(at, true)), 13), 5) + 0xe6546b64;
  let rest = 0;
  for (let at = bytes.length - 1; at >= whole; at--) rest = (rest << 8) | bytes[at]!;
  hash ^= mixed(rest) ^ bytes.length;
  hash = Math.imul(hash ^ (hash >>> 16), 0x85ebca6b);
  hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
  return (hash ^ (hash >>> 16)) >>> 0;
}
