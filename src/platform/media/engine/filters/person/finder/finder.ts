import {
  type FinderAnswers,
  type FinderWish,
  type FromFinder,
  type Network,
  type ToFinder,
  SIDES,
} from "#platform/media/engine/filters/person/finder/messages.ts";

/** It stays for a while after the last effect that needs it: a host tries things on and off. */
const IDLE = 60_000;
/** On a busy machine loading alone takes seconds; a network that has answered once never takes so long. */
const LOADING = 60_000;
const SILENCE = 5000;

type Waiting = {
  /** When it counts as lost. */
  readonly latest: number;
  done(answer: FinderAnswers[keyof FinderAnswers]): void;
  fail(error: Error): void;
};

/**
 * The worker that finds faces, started when the first effect wants one. One that dies or is silent is
 * replaced; what was asked of it fails, and whoever asked goes on with what is known.
 */
class Finder {
  /** Brings the worker to life for the port; returns what ends it. */
  start: (port: MessagePort) => () => void = () => () => {};
  /** So many times longer than usual those who look wait between two looks. */
  spacing = 1;
  #port: MessagePort | undefined;
  #endWorker = () => {};
  #users = 0;
  #end: ReturnType<typeof setTimeout> | undefined;
  #watch: ReturnType<typeof setInterval> | undefined;
  readonly #loaded = new Set<Network>();
  #count = 0;
  readonly #waiting = new Map<number, Waiting>();
  readonly #spare = new Map<number, Float32Array<ArrayBuffer>>();

  /** Returns what ends the use. */
  use(): () => void {
    this.#users++;
    clearTimeout(this.#end);
    let isUsed = true;
    return () => {
      if (!isUsed) return;
      isUsed = false;
      if (--this.#users === 0) this.#end = setTimeout(() => this.#stop("not needed"), IDLE);
    };
  }

  /** Completes with what the network says about the piece of a picture that `fill` writes. */
  async look(
    network: Network,
    fill: (input: Float32Array) => void,
  ): Promise<readonly Float32Array[]> {
    const length = SIDES[network] ** 2 * 3;
    const input = this.#spare.get(length) ?? new Float32Array(length);
    this.#spare.delete(length);
    fill(input);
    const answer = await this.ask({ do: "look", network, input }, [input.buffer]);
    this.#loaded.add(network);
    this.#spare.set(length, answer.input);
    return answer.results;
  }

  ask<Wish extends FinderWish>(
    wish: Wish,
    transfer: Transferable[] = [],
  ): Promise<FinderAnswers[Wish["do"]]> {
    const port = (this.#port ??= this.#open());
    const id = ++this.#count;
    const isLoaded = wish.do === "look" && this.#loaded.has(wish.network);
    const latest = performance.now() + (isLoaded ? SILENCE : LOADING);
    const answer = new Promise<FinderAnswers[Wish["do"]]>((resolve, reject) => {
      const done = resolve as Waiting["done"];
      this.#waiting.set(id, { latest, done, fail: reject });
      port.postMessage({ id, ...wish } satisfies ToFinder, transfer);
    });
    return answer.finally(this.use());
  }

  #open(): MessagePort {
    const { port1: port, port2: other } = new MessageChannel();
    this.#endWorker = this.start(other);
    port.addEventListener("message", ({ data }: MessageEvent<FromFinder>) => {
      const waiting = this.#waiting.get(data.id);
      this.#waiting.delete(data.id);
      if (data.answer) waiting?.done(data.answer);
      else waiting?.fail(new Error(data.error ?? "no answer"));
    });
    // it has died; not every browser tells
    port.addEventListener("close", () => {
      if (port === this.#port) this.#stop("gone");
    });
    port.start();
    this.#watch = setInterval(() => {
      const now = performance.now();
      if ([...this.#waiting.values()].some(({ latest }) => now > latest)) this.#stop("silent");
    }, 1000);
    return port;
  }

  #stop(reason: string): void {
    if (this.#users > 0) console.warn("[engine] the finder of faces ended", reason);
    this.#port?.close();
    this.#port = undefined;
    this.#endWorker();
    this.#loaded.clear();
    clearInterval(this.#watch);
    const lost = [...this.#waiting.values()];
    this.#waiting.clear();
    for (const { fail } of lost) fail(new Error(reason));
  }
}

export const finder = new Finder();

/** Paints what is laid on faces, which takes it a while: meanwhile the other one goes on finding them. */
export const painter = new Finder();
