import { askEngine } from "#platform/media/broker/askEngine.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { FromSurface, ToSurface } from "#platform/media/protocol.ts";

/** What stands before the filter's uuid in the name of its pictures. */
const AREA = "SHAREDMEMORY##";
const I420 = 1;
/** Pages show it in an editor beside other things; a larger one would only cost time. */
const LARGEST = 640;

interface SharedFrame {
  /** Empty while there is no picture. */
  readonly buffer: Uint8Array;
  readonly width: number;
  readonly height: number;
  readonly format: number;
}

/** The newest picture of a source after its filters, for pages that draw it themselves. */
export class SharedFrames {
  readonly #mirror: Mirror;
  #name = "";
  #engine = 0;
  #port: MessagePort | undefined;
  #last: SharedFrame = { buffer: new Uint8Array(), width: 0, height: 0, format: I420 };

  constructor(mirror: Mirror) {
    this.#mirror = mirror;
  }

  /** One name at a time: another one ends the first. */
  read(name: string): SharedFrame {
    const { engine } = this.#mirror.state.running;
    if (name !== this.#name || engine !== this.#engine) this.#connect(name, engine);
    return this.#last;
  }

  #connect(name: string, engine: number): void {
    this.#port?.close();
    this.#port = undefined;
    this.#name = name;
    this.#engine = engine;
    const filter = name.replace(AREA, "");
    const sources = Object.values(this.#mirror.state.programme.sources);
    const source = sources.find(({ filters }) => filters.includes(filter));
    if (engine === 0 || !source) return;
    const port = (this.#port = askEngine({ source: source.uuid, filtered: true }));
    const say = (message: FromSurface) => port.postMessage(message);
    port.addEventListener("message", ({ data }: MessageEvent<ToSurface>) => {
      const { picture, width, height } = data;
      this.#last = { buffer: new Uint8Array(picture), width, height, format: I420 };
      say("next");
    });
    port.start();
    const { width = 0, height = 0 } = this.#mirror.state.running.sources[source.uuid] ?? {};
    const size = Math.min(1, LARGEST / Math.max(width, height, 1));
    say({ width: Math.round(width * size), height: Math.round(height * size) });
    say("next");
  }
}
