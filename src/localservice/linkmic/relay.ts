import { createHmac, randomBytes } from "node:crypto";
import { createSocket } from "node:dgram";

import { createServer, type Server } from "turn-server";

import type { RelayAccess } from "#common/linkmic.ts";

const HERE = "127.0.0.1";
/** Seconds for which a host may begin to use it after he was told how. */
const VALID = 86_400;

/** Carries pictures and voices between programs that cannot reach each other directly. */
export class Relay {
  /** Hosts go through it also where a direct way would do. */
  isOnlyWay = false;
  readonly #secret = randomBytes(32).toString("hex");
  readonly #socket = createSocket("udp4");
  #server: Server | undefined;

  listen(): void {
    this.#socket.on("error", (error) => console.error("relay:", error.message));
    this.#socket.bind(0, HERE, () => {
      const server = createServer({
        auth: { mechanism: "long-term", realm: "calls", secret: this.#secret },
        socket: this.#socket,
        relay: { ip: HERE },
        allowLoopback: true, // all programs of this service are on this machine
      });
      server.on("error", (error) => console.error("relay:", error.message));
      this.#socket.on("message", (packet, from) => server.handlePacket(packet, from));
      this.#server = server;
    });
  }

  /** How one host gets in; the name carries the time until which it holds. */
  accessFor(user: string): RelayAccess | undefined {
    if (!this.#server) return undefined;
    const username = `${Math.floor(Date.now() / 1000) + VALID}:${user}`;
    const credential = createHmac("sha1", this.#secret).update(username).digest("base64");
    const urls = `turn:${HERE}:${this.#socket.address().port}?transport=udp`;
    return { servers: [{ urls, username, credential }], isOnlyWay: this.isOnlyWay };
  }

  /** Packets that have gone from host to host through it. */
  get carried(): number {
    return this.#server?.getStats().packetsRelayed ?? 0;
  }

  close(): void {
    this.#server?.stop();
    this.#socket.close();
  }
}
