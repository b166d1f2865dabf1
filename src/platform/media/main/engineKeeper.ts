import { EventEmitter } from "node:events";
import type { ServerResponse } from "node:http";

import type { WebSocket } from "ws";

import {
  type DetectedException,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import { EngineLink, type ScreenWish } from "#platform/media/main/engineLink.ts";
import { EngineWatch } from "#platform/media/main/engineWatch.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import type { Session } from "#platform/media/main/session.ts";
import { clockShift } from "#platform/media/programme/clockShift.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";
import {
  type EngineFigures,
  type EngineStart,
  MediaChannel,
  type MediaEvent,
} from "#platform/media/protocol.ts";

export interface EngineSurroundings {
  readonly desktop: Desktop;
  readonly session: Session;
  /** Of our page server. */
  readonly origin: string;
  readonly log: (text: string) => void;
  /** What an engine that starts has to know beside the session. */
  startWith(): Pick<EngineStart, "isTaken" | "limits" | "room">;
  /** Shows the engine a screen or a window, as the response's body. */
  sendScreen(wish: ScreenWish, response: ServerResponse): void;
  /** Lets the engine hear what other programs play. */
  sendSound(engine: WebSocket): void;
}

/** No pictures were made. */
export interface EnginePause {
  /** By `performance.now()`. */
  readonly since: number;
  readonly milliseconds: number;
}

const ENGINE_PAGE = "/platform/media/engine/index.html";
/** A line that breaks between two that live is there again by then. */
const BACK_WITHIN = 10_000;
/** Without a picture for as long the next engine has not begun. */
const STOPPED = 500;

/**
 * Keeps main supplied by an engine: one after another, each of which begins with the programme as it is. What they
 * make comes from here as if there had only ever been one.
 */
export class EngineKeeper extends EventEmitter<{
  /** Timed by main's clock. */
  packet: [packet: Packet];
  figures: [figures: EngineFigures];
}> {
  readonly #surroundings: EngineSurroundings;
  readonly #link: EngineLink;
  readonly #watch: EngineWatch;
  /** Where it sends its packets. */
  #socket = "";
  /** How many there have been. */
  #count = 0;
  /** One has the programme and is not ready yet. */
  #isLoading = false;
  #wasKilled = false;
  #logsPictures = false;
  /** What its times lack to be ours. */
  #clock = 0;
  #closed: NodeJS.Timeout | undefined;
  /** The newest picture came then, or pictures were first asked for. */
  #pictureAt = 0;
  #standstill: Promise<EnginePause> = Promise.resolve({ since: Infinity, milliseconds: 0 });
  /** There while the next picture is waited for. */
  #resume: ((pause: EnginePause) => void) | undefined;

  constructor(surroundings: EngineSurroundings) {
    super();
    this.#surroundings = surroundings;
    const { desktop, session, origin, log } = surroundings;
    this.#link = new EngineLink(origin);
    this.#watch = new EngineWatch({
      desktop,
      address: origin + ENGINE_PAGE,
      log,
      onSilence(isNews) {
        session.request({ ask: "mixAnew" }).catch(() => {}); // its successor mixes anew anyway
        if (isNews) session.tell(noSound());
      },
      onState: (engineState) => session.report({ engineState }),
    });
    this.#link.on("packet", (packet) => this.#take(packet));
    this.#link.on("opened", () => clearTimeout(this.#closed));
    this.#link.on("closed", () => {
      this.#closed = setTimeout(() => this.#lost(), BACK_WITHIN);
    });
    this.#link.on("screen", (wish, response) => surroundings.sendScreen(wish, response));
    this.#link.on("listener", (listener) => surroundings.sendSound(listener));
  }

  readonly answers: Answers<"request" | "logPictures" | "killEngine"> = {
    request: (request) => this.#surroundings.session.request(request),
    logPictures: (on) => {
      this.#logsPictures = on;
    },
    killEngine: async () => {
      this.#wasKilled = true;
      await this.#watch.kill();
    },
  };

  /** Completes before the engine has loaded: what it must do reaches it then. */
  async open(): Promise<void> {
    this.#socket = await this.#link.open();
    const { session, desktop } = this.#surroundings;
    const { messages } = desktop;
    messages.handle(MediaChannel.CAPTURE_ADDRESS, () => this.#socket.replace(/^ws/, "http"));
    messages.handle(MediaChannel.ENGINE_HELLO, (from, shift): EngineStart => {
      if (from.window) throw new Error("no engine");
      clearTimeout(this.#closed);
      this.#interrupted();
      this.#clock = Number(shift) - clockShift();
      session.setEngine(from);
      this.#isLoading = true;
      const { snapshot, places } = session;
      const { startWith } = this.#surroundings;
      return { ...snapshot, places, ...startWith(), engine: ++this.#count, socket: this.#socket };
    });
    messages.on(MediaChannel.ENGINE_READY, (from) => {
      if (from.window) return;
      this.#isLoading = false;
      session.report({ engine: this.#count });
      if (this.#wasKilled) session.notice(MediaChannel.ENGINE_REPLACED);
      this.#wasKilled = false;
    });
    messages.on(MediaChannel.FIGURES, (from, figures) => {
      if (!session.isEngine(from)) return;
      this.#watch.heard("figures");
      if (this.#logsPictures) this.#surroundings.log(`pictures ${JSON.stringify(figures)}`);
      this.emit("figures", figures as EngineFigures);
    });
    this.#watch.open();
  }

  /** Of the newest loss: completes with the next one's first picture. */
  standstill(): Promise<EnginePause> {
    if (performance.now() - this.#pictureAt > STOPPED) this.#interrupted();
    return this.#standstill;
  }

  #interrupted(): void {
    if (this.#resume) return;
    this.#standstill = new Promise((resolve) => {
      this.#resume = resolve;
    });
  }

  /** Packets come only while somebody takes them. */
  sendPackets(on: boolean): void {
    this.#watch.expectPackets(on);
    this.#pictureAt = performance.now();
    const { session } = this.#surroundings;
    session.request({ ask: "encode", on }).catch(() => {}); // the next engine hears it first
  }

  /** What happens to it from now on concerns nobody. */
  release(): void {
    this.#watch.close();
  }

  /** Once the outputs have their end. */
  close(): void {
    this.#watch.end();
    this.#link.close();
  }

  #take(packet: Packet): void {
    this.#watch.heard("packets");
    if (packet.kind === PacketKind.SOUND) this.#watch.heardSound();
    else {
      const now = performance.now();
      this.#resume?.({ since: this.#pictureAt, milliseconds: now - this.#pictureAt });
      this.#resume = undefined;
      this.#pictureAt = now;
    }
    this.emit("packet", { ...packet, time: packet.time + this.#clock });
  }

  #lost(): void {
    const { session } = this.#surroundings;
    this.#watch.gone();
    // else it was the one before: its successor must miss no change of the programme
    if (!this.#isLoading) session.setEngine(undefined);
    session.report({ engine: 0 });
  }
}

/** Viewers hear nothing, whatever the host's levels show. */
function noSound(): MediaEvent {
  const { AUDIO: type } = ExceptionDetectType;
  const exception = { type, timestamp: Date.now(), data: { tips_type: ExceptionTipType.NO_SOUND } };
  const info = { extInfo: JSON.stringify(exception satisfies DetectedException) };
  return { type: NativeCallbackType.EXCEPTION_DETECT, owner: "", info };
}
