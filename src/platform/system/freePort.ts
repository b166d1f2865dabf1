import { once } from "node:events";
import { createServer, type Server } from "node:net";

import { isAddressAbsent, LOOPBACK } from "#common/loopback.ts";

/** Nobody else gets it until it is let go. */
export interface HeldPort {
  readonly port: number;
  letGo(): Promise<void>;
}

/** The first port from this one upwards at which nobody listens, at none of `hosts`. */
export async function holdPort(
  first: number,
  hosts: readonly string[] = LOOPBACK,
): Promise<HeldPort> {
  for (let port = first; port < 65_536; port++) {
    const holders = await listenAt(port, hosts);
    if (holders) return { port, letGo: () => close(holders) };
  }
  throw new Error(`No port from ${first} upwards is free.`);
}

/** As `holdPort`, for who takes it at once. */
export async function freePort(first: number, hosts?: readonly string[]): Promise<number> {
  const { port, letGo } = await holdPort(first, hosts);
  await letGo();
  return port;
}

async function listenAt(port: number, hosts: readonly string[]): Promise<Server[] | undefined> {
  const holders: Server[] = [];
  for (const host of hosts) {
    const holder = createServer((socket) => socket.destroy()).listen(port, host);
    try {
      await once(holder, "listening");
      holders.push(holder.unref());
    } catch (error) {
      if (isAddressAbsent(error)) continue;
      await close(holders);
      return undefined;
    }
  }
  return holders;
}

async function close(holders: readonly Server[]): Promise<void> {
  await Promise.all(holders.map((holder) => new Promise((resolve) => holder.close(resolve))));
}
