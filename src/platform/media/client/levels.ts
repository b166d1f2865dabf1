import { askEngine } from "#platform/media/broker/askEngine.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { Levels as LevelsNow } from "#platform/media/protocol.ts";

const silence = [0, 0] as const;

/** The levels of everything that can be heard. The engine sends them once somebody reads them. */
export class Levels {
  #now: LevelsNow = {};
  #port: MessagePort | undefined;
  /** The engine that the port leads to. */
  #engine = 0;
  readonly #mirror: Mirror;

  constructor(mirror: Mirror) {
    this.#mirror = mirror;
  }

  of(source: Uuid): readonly [peak: number, hold: number] {
    const { engine } = this.#mirror.state.running;
    if (engine !== this.#engine) this.#connect(engine);
    return this.#now[source] ?? silence;
  }

  #connect(engine: number): void {
    this.#port?.close();
    this.#engine = engine;
    this.#now = {};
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
