import { EventEmitter } from "node:events";

import { WebSocket } from "ws";

import type { RoomReply, RoomRequest } from "#common/linkmic.ts";

export interface RoomLineOptions {
  readonly address: string;
  /** The signed-in host's session as a Cookie header; nothing while nobody is signed in. */
  session(): Promise<string | undefined>;
}

export interface RoomLineEvents {
  open: [];
  reply: [reply: RoomReply];
  closed: [];
}

const TRY_AGAIN = 1000;
/** The service looks once a second; without a word for so long the line is dead. */
const SILENCE = 10_000;

/** The program's line to the rooms, open while a host is signed in, and opened anew when it breaks. */
export class RoomLine extends EventEmitter<RoomLineEvents> {
  readonly #options: RoomLineOptions;
  #socket: WebSocket | undefined;
  #session: string | undefined;
  #timer: NodeJS.Timeout | undefined;
  #silence: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor(options: RoomLineOptions) {
    super();
    this.#options = options;
  }

  get isOpen(): boolean {
    return this.#socket?.readyState === WebSocket.OPEN;
  }

  /** Call it at the start and whenever somebody may have signed in or out. */
  async refresh(): Promise<void> {
    const session = await this.#options.session();
    if (this.#isClosed || (session === this.#session && this.#socket)) return;
    this.#session = session;
    this.#socket?.terminate();
    this.#socket = undefined;
    if (session !== undefined) this.#connect(session);
  }

  send(request: RoomRequest): boolean {
    if (!this.isOpen) return false;
    this.#socket?.send(JSON.stringify(request));
    return true;
  }

  close(): void {
    this.#isClosed = true;
    clearTimeout(this.#timer);
    clearTimeout(this.#silence);
    this.#socket?.close();
  }

  #connect(session: string): void {
    const socket = new WebSocket(this.#options.address, { headers: { Cookie: session } });
    this.#socket = socket;
    let openedAt = Infinity;
    socket.on("open", () => {
      openedAt = performance.now();
      this.#hearIn(socket);
      this.emit("open");
    });
    socket.on("ping", () => this.#hearIn(socket));
    socket.on("message", (data) => {
      if (socket !== this.#socket) return;
      this.emit("reply", JSON.parse((data as Buffer).toString()) as RoomReply);
    });
    socket.on("error", () => {}); // "close" follows
    socket.on("close", () => {
      if (socket !== this.#socket) return;
      this.#socket = undefined;
      clearTimeout(this.#silence);
      if (openedAt !== Infinity) this.emit("closed");
      if (this.#isClosed) return;
      clearTimeout(this.#timer);
      // at once, but not again and again where the service closes what it has just opened
      const hasHeld = performance.now() - openedAt > TRY_AGAIN;
      this.#timer = setTimeout(() => void this.refresh(), hasHeld ? 0 : TRY_AGAIN);
    });
  }

  #hearIn(socket: WebSocket): void {
    clearTimeout(this.#silence);
    this.#silence = setTimeout(() => socket.terminate(), SILENCE);
  }
}
