import { computed, makeObservable, observableRef } from "mobx";

import { isLive, StreamingState } from "#common/streamState.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { running } from "#streaming/sdk/programme.ts";
import {
  type Happening,
  idle,
  type OnAirNow,
  type OnAirState,
  onAirStep,
  type OnAirStep,
} from "#streaming/state/onAirStep.ts";

/** What the rules need of the rooms above. */
export interface OnAirHands {
  isRoomOpen(): boolean;
  /** Says the words and carries the orders out. */
  follow(step: Pick<OnAirStep, "tell" | "orders">): void;
  /** What was awaited has not come. */
  late(): Extract<Happening, { what: "late" }>;
}

/**
 * The host's way to the air and off it, as this page has to do with it: whoever knows of something says it here.
 * "Is he on the air?" is three questions, and this is where all of them are answered. Whatever protects him asks
 * the first.
 */
export class WayOnAir {
  state: OnAirState = idle;
  /** Main stands still: it sends his stream, and cannot tell so itself. */
  isMainStill = false;
  #hands: OnAirHands | undefined;
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    makeObservable(this, {
      state: observableRef,
      isMainStill: observableRef,
      isInterrupted: computed,
      isWanted: computed,
      willBeSeen: computed,
      isPushing: computed,
      isSeen: computed,
    });
  }

  /** He wants to be seen, now or as soon as it can be: from the open room on, through "3, 2, 1" and any countdown. */
  get isWanted(): boolean {
    return running().word.live !== undefined;
  }

  /** What he adds now viewers will see: also while the service is still asked to open his room. */
  get willBeSeen(): boolean {
    return this.isWanted || this.state.task === "start";
  }

  /** His push runs, whatever its connection does; `StreamSdk.checkIsStreaming` is the same. */
  get isPushing(): boolean {
    return running().isPushing;
  }

  /** Viewers have a picture; the last one, while he `isInterrupted`. */
  get isSeen(): boolean {
    return isLive(running().push);
  }

  /** Something that he has begun is not over yet. */
  get isBusy(): boolean {
    return this.state.task !== undefined;
  }

  /** He is on the air, and viewers see nothing new. */
  get isInterrupted(): boolean {
    return this.isMainStill || running().isStill;
  }

  /** As viewers have it: whatever the engine makes, nothing of it reaches them while he is interrupted. */
  seen<Figures extends { readonly fps: number }>(figures: Figures): Figures {
    return this.isInterrupted ? { ...figures, fps: 0 } : figures;
  }

  serve(hands: OnAirHands): void {
    this.#hands = hands;
  }

  /** He begins something; its number, unless something else is not over yet. */
  press(to: "start" | "leave"): number | undefined {
    if (this.isBusy) return undefined;
    this.happened({ what: "pressed", to });
    return this.state.press;
  }

  happened(happening: Happening): void {
    const { state, tell, orders, wait } = onAirStep(this.state, happening, this.#now());
    const doing = orders.map((order) => order.do);
    if (tell.length > 0 || doing.length > 0 || state !== this.state)
      rendererLogger.info("[on-air]", happening.what, state.task, state.waitingStreamStatus, doing);
    this.state = state;
    if (wait !== undefined || state.waitingStreamStatus === undefined) this.#waitNoMore();
    if (wait !== undefined)
      this.#watchdog = setTimeout(() => {
        this.#watchdog = undefined;
        this.happened(this.#hands?.late() ?? { what: "late" });
      }, wait);
    this.#hands?.follow({ tell, orders });
  }

  #waitNoMore(): void {
    if (this.#watchdog === undefined) return;
    rendererLogger.info("[footer]clear streaming status waiting timer");
    clearTimeout(this.#watchdog);
    this.#watchdog = undefined;
  }

  #now(): OnAirNow {
    const { word, isPushing, isStill, push, delayedUntil } = running();
    return {
      word,
      isPushing,
      isStill,
      isDelayed: delayedUntil > 0,
      hasBegun: this.isSeen || push === StreamingState.STREAMING_REQUEST_URL,
      isRoomOpen: this.#hands?.isRoomOpen() ?? false,
    };
  }
}

/** The window has one. */
export const onAir = new WayOnAir();
