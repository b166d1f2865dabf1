import { createHmac } from "node:crypto";
import { readFileSync } from "node:fs";
import { userInfo } from "node:os";

/**
 * Stays the same on this machine for this user and tells nothing of either; nothing on a machine
 * without a number of its own.
 */
export function deviceToken(): string | undefined {
  try {
    const machine = readFileSync("/etc/machine-id", "utf8").trim();
    return createHmac("sha256", machine).update(userInfo().username).digest("hex");
  } catch {
    return undefined;
  }
}
