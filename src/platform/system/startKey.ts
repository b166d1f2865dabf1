import { randomBytes, timingSafeEqual } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";

/**
 * Any program and any user of this machine can speak to our local servers. Each start makes keys anew, and
 * only its own processes and pages know them.
 */
const KEY_HEADER = "x-workbench-key";

export const makeKey = () => randomBytes(32).toString("hex");

export const withKey = (key: string) => ({ [KEY_HEADER]: key });

export function holdsKey(headers: IncomingHttpHeaders, key: string): boolean {
  const given = Buffer.from(String(headers[KEY_HEADER]));
  const right = Buffer.from(key);
  return given.length === right.length && timingSafeEqual(given, right);
}
