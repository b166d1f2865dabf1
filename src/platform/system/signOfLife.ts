import { watchEvery } from "#platform/system/forwardTimer.ts";

export interface Watched {
  /** Completes, or fails, when the other side has answered. */
  ask(): Promise<unknown>;
  /** It has not answered for so long. */
  onSilence(): void;
  /** In milliseconds; 10 seconds when absent. */
  readonly patience?: number;
  /**
   * Whether it does nothing and wants nothing at present. Who works, or waits for a processor, has all that time;
   * who has once answered and now rests instead is told sooner.
   */
  isResting?(): boolean;
}

/** In milliseconds. */
const PATIENCE = 10_000;
const SOON = { ask: 1000, look: 250, rested: 2500 };
const LATER = { ask: 4000, look: 1000, rested: Infinity };

/** Who hangs does not end, so nothing else tells. Returns what ends the watch. */
export function watchLife(watched: Watched): () => void {
  const { ask, onSilence, patience = PATIENCE, isResting } = watched;
  const every = isResting ? SOON : LATER;
  let hasAnswered = false;
  /** For how long it has been seen to rest with a question open. */
  let rested = 0;
  let questions = 0;
  /** When the open question was asked. */
  let asked: number | undefined;
  let next = 0;
  return watchEvery(every.look, (missed) => {
    const now = performance.now();
    if (asked !== undefined) {
      asked += missed;
      rested = hasAnswered && isResting?.() ? rested + every.look : 0;
      if (now - asked < patience && rested < every.rested) return;
      asked = undefined;
      questions++; // an answer that still comes belongs to nothing
      onSilence();
      return;
    }
    if (now < next) return;
    next = now + every.ask;
    const question = ++questions;
    const answered = () => {
      if (question !== questions) return;
      asked = undefined;
      hasAnswered = true;
    };
    asked = now;
    rested = 0;
    ask().then(answered, answered);
  });
}
