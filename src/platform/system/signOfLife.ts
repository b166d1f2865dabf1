import { watchEvery } from "#platform/system/forwardTimer.ts";

export interface Watched {
  /** Completes, or fails, when the other side has answered. */
  ask(): Promise<unknown>;
  /** It has not answered for so long. */
  onSilence(): void;
  /** In milliseconds; 10 seconds when absent. */
  readonly patience?: number;
}

const ASK_EVERY = 4000;
const LOOK_EVERY = 1000;
const PATIENCE = 10_000;

/** Who hangs does not end, so nothing else tells. Returns what ends the watch. */
export function watchLife({ ask, onSilence, patience = PATIENCE }: Watched): () => void {
  let questions = 0;
  /** When the open question was asked. */
  let asked: number | undefined;
  let next = 0;
  return watchEvery(LOOK_EVERY, (missed) => {
    const now = performance.now();
    if (asked !== undefined) {
      asked += missed;
      if (now - asked < patience) return;
      asked = undefined;
      questions++; // an answer that still comes belongs to nothing
      onSilence();
      return;
    }
    if (now < next) return;
    next = now + ASK_EVERY;
    const question = ++questions;
    const answered = () => {
      if (question === questions) asked = undefined;
    };
    asked = now;
    ask().then(answered, answered);
  });
}
