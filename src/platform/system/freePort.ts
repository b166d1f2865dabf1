import { once } from "node:events";
import { createServer } from "node:net";

import { isAddressAbsent, LOOPBACK } from "#common/loopback.ts";

/** The first port from this one upwards at which nobody listens, at none of `hosts`. */
export async function freePort(
  first: number,
  hosts: readonly string[] = LOOPBACK,
): Promise<number> {
  for (let port = first; port < 65_536; port++) if (await isFree(port, hosts)) return port;
  throw new Error(`No port from ${first} upwards is free.`);
}

async function isFree(port: number, hosts: readonly string[]): Promise<boolean> {
  for (const host of hosts) {
    const probe = createServer().listen(port, host);
    try {
      await once(probe, "listening");
      await new Promise((resolve) => probe.close(resolve));
    } catch (error) {
      if (!isAddressAbsent(error)) return false;
    }
  }
  return true;
}
