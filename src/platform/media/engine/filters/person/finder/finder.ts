import type {
  FinderAnswers,
  FinderWish,
  FromFinder,
  Network,
  ToFinder,
} from "#platform/media/engine/filters/person/finder/messages.ts";
import { SIDES } from "#platform/media/engine/filters/person/finder/messages.ts";

/** It stays for a while after the last effect that needs it: a host tries things on and off. */
const IDLE = 60_000;
/** On a busy machine loading alone takes seconds; a later look that takes so long never ends. */
const LOADING = 60_000;
const SILENCE = 5000;

type Waiting = {
  readonly since: number;
  done(answer: FinderAnswers[keyof FinderAnswers]): void;
  fail(error: Error): void;
};

/**
 * The worker that finds faces, started when the first effect wants one. One that dies or is silent is
 * replaced; what was asked of it fails, and whoever asked goes on with what is known.
 */
class Finder {
  #worker: Worker | undefined;
  #users = 0;
  #end: ReturnType<typeof setTimeout> | undefined;
  #watch: ReturnType<typeof setInterval> | undefined;
  #hasAnswered = false;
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
    this.#spare.set(length, answer.input);
    return answer.results;
  }

  ask<Wish extends FinderWish>(
    wish: Wish,
    transfer: Transferable[] = [],
  ): Promise<FinderAnswers[Wish["do"]]> {
    const worker = (this.#worker ??= this.#start());
    const id = ++this.#count;
    return new Promise((resolve, reject) => {
      const done = resolve as Waiting["done"];
      this.#waiting.set(id, { since: performance.now(), done, fail: reject });
      worker.postMessage({ id, ...wish } satisfies ToFinder, transfer);
    });
  }

  #start(): Worker {
    const worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
    this.#hasAnswered = false;
    worker.addEventListener("message", ({ data }: MessageEvent<FromFinder>) => {
      this.#hasAnswered = true;
      const waiting = this.#waiting.get(data.id);
      this.#waiting.delete(data.id);
      if (data.answer) waiting?.done(data.answer);
      else waiting?.fail(new Error(data.error ?? "no answer"));
    });
    worker.addEventListener("error", ({ message }) => this.#stop(message));
    this.#watch = setInterval(() => {
      const [oldest] = this.#waiting.values();
      const limit = this.#hasAnswered ? SILENCE : LOADING;
      if (oldest && performance.now() - oldest.since > limit) this.#stop("silent");
    }, 1000);
    return worker;
  }

  #stop(reason: string): void {
    if (this.#users > 0) console.warn("[engine] the finder of faces ended", reason);
    this.#worker?.terminate();
    this.#worker = undefined;
    clearInterval(this.#watch);
    const lost = [...this.#waiting.values()];
    this.#waiting.clear();
    for (const { fail } of lost) fail(new Error(reason));
  }
}

export const finder = new Finder();
