import type { IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";

import { parse } from "hono/utils/cookie";
import { WebSocketServer, type WebSocket } from "ws";

import {
  LONGEST_ROOM_MESSAGE,
  type MediaConfigMessage,
  type RoomReply,
  type RoomRequest,
} from "#common/linkmic.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Accounts } from "#localservice/accounts.ts";
import type { Relay } from "#localservice/linkmic/relay.ts";
import { Rooms } from "#localservice/linkmic/rooms.ts";
import type { Seals } from "#localservice/seals.ts";

/**
 * How often each program is asked for a sign of life, and how many may be missing until it counts as hung.
 * One that ends is noticed at once; a machine without idle time must cost nobody his call.
 */
const LOOK_EVERY = 1000;
const MAY_MISS = 8;

interface Line {
  readonly socket: WebSocket;
  missed: number;
}

/** The open lines of the signed-in programs, one an account, and the rooms that they ask for. */
export class RoomLines {
  readonly rooms: Rooms;
  readonly #accounts: Accounts;
  readonly #seals: Seals;
  readonly #lines = new Map<string, Line>();
  readonly #looks: NodeJS.Timeout;

  /** Whose line is broken on request. */
  readonly #cut = new Set<string>();
  readonly #listeners = new Set<(user: string, reply: RoomReply) => void>();

  constructor(accounts: Accounts, seals: Seals, relay: Relay) {
    this.#accounts = accounts;
    this.#seals = seals;
    this.rooms = new Rooms({
      isThere: (user) => this.#lines.has(user),
      tell: (user, reply) => {
        const access = relay.accessFor(user);
        if (reply.say !== "room" || !reply.room || !access) this.#tell(user, reply);
        else this.#tell(user, { say: "room", room: { ...reply.room, relay: access } });
      },
    });
    this.#looks = setInterval(() => this.#look(), LOOK_EVERY);
    this.#looks.unref();
  }

  /** Whose programs can be called. */
  get users(): string[] {
    return [...this.#lines.keys()];
  }

  /** What any program is told. */
  onReply(listener: (user: string, reply: RoomReply) => void): void {
    this.#listeners.add(listener);
  }

  /** Whether the user's program is there to hear of it. */
  recommend(user: string, message: MediaConfigMessage): boolean {
    this.#tell(user, { say: "mediaConfig", message });
    return this.#lines.has(user);
  }

  /** His program cannot reach the rooms, though all else goes on. */
  cut(user: string, isCut: boolean): void {
    if (isCut) {
      this.#cut.add(user);
      this.#lines.get(user)?.socket.terminate();
    } else this.#cut.delete(user);
  }

  listen(server: Server, host: string): void {
    const sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_ROOM_MESSAGE });
    server.on("upgrade", (request: IncomingMessage, socket: Duplex, head: Buffer) => {
      if (request.headers.host !== host) return;
      const user = this.#userOf(request);
      if (user === undefined) socket.end("HTTP/1.1 401 Unauthorized\r\n\r\n");
      else if (this.#cut.has(user)) socket.destroy();
      else sockets.handleUpgrade(request, socket, head, (opened) => this.#take(opened, user));
    });
  }

  close(): void {
    clearInterval(this.#looks);
    this.rooms.close();
    for (const { socket } of this.#lines.values()) socket.terminate();
  }

  /** A page of another site could send the session's cookie too, but never without its origin. */
  #userOf({ headers, url = "" }: IncomingMessage): string | undefined {
    const { searchParams } = new URL(url, "http://localhost");
    const ticket = searchParams.get("ticket");
    if (ticket !== null) return this.#seals.open("room", ticket)?.accountId;
    if (headers.origin !== undefined) return undefined;
    return this.#accounts.signedIn(parse(headers.cookie ?? "")[LoginCookie.SESSION])?.id;
  }

  #take(socket: WebSocket, user: string): void {
    const line = { socket, missed: 0 };
    const before = this.#lines.get(user);
    this.#lines.set(user, line);
    before?.socket.terminate(); // came back before the old line was given up
    socket.on("pong", () => {
      line.missed = 0;
    });
    socket.on("error", () => socket.terminate());
    socket.on("close", () => {
      if (this.#lines.get(user) !== line) return;
      this.#lines.delete(user);
      this.rooms.lost(user);
    });
    socket.on("message", (data) => {
      const request = requestIn((data as Buffer).toString());
      if (request) this.rooms.take(user, request);
      else socket.close(1003);
    });
    this.#tell(user, { say: "welcome", user });
  }

  #tell(user: string, reply: RoomReply): void {
    this.#lines.get(user)?.socket.send(JSON.stringify(reply));
    for (const listener of this.#listeners) listener(user, reply);
  }

  #look(): void {
    for (const line of this.#lines.values()) {
      if (line.missed++ >= MAY_MISS) line.socket.terminate();
      else line.socket.ping();
    }
  }
}

const texts = ["user", "channel", "config"];

function requestIn(text: string): RoomRequest | undefined {
  try {
    const request = JSON.parse(text) as Record<string, unknown> | null;
    const isWell =
      typeof request?.["say"] === "string" &&
      Object.hasOwn(needed, request["say"]) &&
      needed[request["say"] as RoomRequest["say"]].every((field) =>
        texts.includes(field)
          ? typeof request[field] === "string"
          : field === "record"
            ? typeof request[field] === "object" && request[field] !== null
            : request[field] !== undefined,
      );
    return isWell ? (request as unknown as RoomRequest) : undefined;
  } catch {
    return undefined;
  }
}

const needed: Readonly<Record<RoomRequest["say"], readonly string[]>> = {
  open: ["type", "mode", "config"],
  invite: ["user", "record"],
  cancel: ["user"],
  answer: ["user", "accept", "record"],
  mute: ["user", "muted"],
  kick: ["user"],
  leave: [],
  back: ["channel"],
  words: ["user", "words"],
};
