import { makeAutoObservable } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/**
 * How the host's start or stop is going: one at a time, and each waits for a state of the stream. The
 * footer's operations and the engine's callbacks share it.
 */
export class LiveSession {
  /** From the first step of a start or stop until it ends; the footer's button shows it. */
  isBusy = false;
  /** The service has been asked to end the live, and has not answered yet. */
  isEnding = false;
  /** The state that a start or stop waits for. */
  awaited: StreamingState | undefined = undefined;
  /** The push does not reach the service now; it goes on by itself as soon as it can. */
  isInterrupted = false;
  /** Milliseconds since 1970; -1 when there is none. */
  pushStartTime = -1;
  /** When the host went on with a paused live. */
  continueTime = -1;
  /** Restarts of the push within one start. */
  pushRetries = 0;
  /** A person takes over from a digital host. */
  isMixedLive = false;
  #watchdog: ReturnType<typeof setTimeout> | undefined;
  #countdown: ReturnType<typeof setInterval> | undefined;
  #afterStop: (() => void) | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** A press of a button; false while another one is being carried out. */
  begin(): boolean {
    if (this.isBusy) return false;
    this.isBusy = true;
    return true;
  }

  /** Viewers may come in: nobody closes the program now, and a death is asked about at the next start. */
  roomOpened(): void {
    localStore.set(StoreKey.CURRENT_STREAMING_STATUS, StreamingState.STREAMING_STARTING);
  }

  end(): void {
    this.isBusy = false;
    // the start has come to nothing
    if (localStore.get(StoreKey.CURRENT_STREAMING_STATUS) === StreamingState.STREAMING_STARTING)
      localStore.set(StoreKey.CURRENT_STREAMING_STATUS, StreamingState.STREAMING_STOPPED);
  }

  /** Only one state is awaited: a new wait takes the place of the one before. */
  expectState(state: StreamingState, milliseconds: number, onExpiry: () => void): void {
    this.clearWait();
    this.awaited = state;
    this.#watchdog = setTimeout(() => {
      this.clearWait();
      onExpiry();
    }, milliseconds);
  }

  clearWait(): void {
    if (this.#watchdog === undefined && this.awaited === undefined) return;
    rendererLogger.info("[footer]clear streaming status waiting timer");
    clearTimeout(this.#watchdog);
    this.#watchdog = undefined;
    this.awaited = undefined;
  }

  /** What follows when the push ends next; nothing does when the host has it ended. */
  afterStop(next: (() => void) | undefined): void {
    this.#afterStop = next;
  }

  stopped(): void {
    const next = this.#afterStop;
    this.#afterStop = undefined;
    next?.();
  }

  /** Of a delayed stream: calls each second until `tick` gives false. */
  countDown(tick: () => boolean): void {
    this.clearCountdown();
    this.#countdown = setInterval(() => {
      if (!tick()) this.clearCountdown();
    }, 1000);
  }

  clearCountdown(): void {
    clearInterval(this.#countdown);
    this.#countdown = undefined;
  }
}

/** The window has one. */
export const liveSession = new LiveSession();
