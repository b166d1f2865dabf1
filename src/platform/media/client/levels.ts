import { isSeen } from "#platform/desktop/page/seen.ts";
import { askEngine } from "#platform/media/broker/askEngine.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { Levels as LevelsNow } from "#platform/media/protocol.ts";

const silence = [0, 0] as const;

/** In milliseconds: so often the engine hears that they are read. */
const SIGN_EVERY = 1000;

/** The levels of everything that can be heard. The engine sends them while somebody sees them. */
export class Levels {
  #now: LevelsNow = {};
  #port: MessagePort | undefined;
  /** The engine that the port leads to. */
  #engine = 0;
  #told = 0;
  readonly #mirror: Mirror;

  constructor(mirror: Mirror) {
    this.#mirror = mirror;
  }

  of(source: Uuid): readonly [peak: number, hold: number] {
    const { engine } = this.#mirror.state.running;
    if (engine !== this.#engine) this.#connect(engine);
    this.#tellRead();
    return this.#now[source] ?? silence;
  }

  #tellRead(): void {
    const now = performance.now();
    if (!isSeen() || now - this.#told < SIGN_EVERY) return;
    this.#told = now;
    this.#port?.postMessage("read");
  }

  #connect(engine: number): void {
    this.#port?.close();
    this.#engine = engine;
    this.#now = {};
    this.#told = 0;
    this.#port = engine === 0 ? undefined : askEngine({ levels: true });
    this.#port?.addEventListener("message", ({ data }: MessageEvent<LevelsNow>) => {
      this.#now = data;
    });
    this.#port?.start();
  }

  close(): void {
    this.#port?.close();
    this.#port = undefined;
  }
}
