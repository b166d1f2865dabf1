import { makeAutoObservable, runInAction } from "mobx";
import { useEffect, useState } from "react";

import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";

const usualWords = () => "加载失败，请稍后重试";

/** What is asked of the service, and how that goes; `Fetched` shows it. */
export class Fetching<Value> {
  /** The newest that has come: it stays while the next is on its way. */
  value: Value | undefined = undefined;
  /** Of the last try, in words for the host. */
  failure: string | undefined = undefined;
  readonly #tag: string;
  readonly #ask: () => Promise<Value>;
  readonly #wordsFor: (error: unknown) => string;
  /** Only the newest question's answer counts. */
  #turn = 0;

  /** `tag` stands in the log before what went wrong. */
  constructor(
    tag: string,
    ask: () => Promise<Value>,
    wordsFor: (error: unknown) => string = usualWords,
  ) {
    this.#tag = tag;
    this.#ask = ask;
    this.#wordsFor = wordsFor;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load(): Promise<void> {
    const turn = ++this.#turn;
    this.failure = undefined;
    try {
      const value = await this.#ask();
      if (turn === this.#turn) runInAction(() => (this.value = value));
    } catch (error) {
      rendererLogger.error(this.#tag, error);
      if (turn === this.#turn) runInAction(() => (this.failure = this.#wordsFor(error)));
    }
  }

  /** By the host's hand: he hears of it when nothing new has come and the old still stands. */
  async refresh(): Promise<void> {
    await this.load();
    if (this.failure !== undefined && this.value !== undefined) toast.error(this.failure);
  }
}

/** Asked once when the component comes. */
export function useFetching<Value>(
  ...given: ConstructorParameters<typeof Fetching<Value>>
): Fetching<Value> {
  const [fetching] = useState(() => new Fetching(...given));
  useEffect(() => void fetching.load(), [fetching]);
  return fetching;
}
