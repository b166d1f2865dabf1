import { StreamingState } from "#common/streamState.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import type { Push, PushOptions } from "#platform/media/main/push.ts";
import type { PushReport } from "#platform/media/main/pushStates.ts";
import type { HostWord, Running } from "#platform/media/programme/running.ts";

type OnAirRecord = Pick<Running, "word" | "push" | "isPushing" | "delayedUntil" | "isStill">;

interface OnAirOptions {
  readonly push: Push;
  /** What a push is that names no place. */
  readonly usual: () => Pick<PushOptions, "address" | "pictureBitrate" | "audioBitrate">;
  readonly log: (text: string) => void;
  readonly onChange: (record: OnAirRecord) => void;
  /** He has left the air, whatever his push is doing: whatever else shows him ends, too. */
  readonly onLeave: () => void;
}

/**
 * Whether the host is on the air: his word, and what his push makes of it. Nothing else starts or stops that.
 * Pages ask the service before they can start or move it, and he may have said something else meanwhile.
 */
export class OnAir {
  readonly #options: OnAirOptions;
  #word: HostWord = { number: 0 };
  #state: StreamingState = StreamingState.STREAMING_STOPPED;
  #isStill = false;
  #delayedUntil = 0;

  constructor(options: OnAirOptions) {
    this.#options = options;
  }

  readonly answers: Answers<"goOnAir" | "endLive" | "startPush" | "movePush" | "stopPush"> = {
    goOnAir: (live) => {
      if (live !== this.#word.live) {
        this.#say(live);
        this.#state = StreamingState.STREAMING_STARTING;
        this.#tell();
      }
      return this.#word.number;
    },
    endLive: (isEnding) => {
      this.#word = { ...this.#word, isEnding };
      this.#tell();
    },
    startPush: ({ word, isNew = false, delay = 0, ...start }) => {
      const { push, usual } = this.#options;
      if (!this.#rests(word)) return;
      const options = { ...usual(), ...start, delay }; // where the last one ran
      if (isNew) push.stop();
      if (!push.isWanted) this.#delayedUntil = delay > 0 ? Date.now() + delay * 1000 : 0;
      push.start(options);
    },
    movePush: ({ word, address = this.#options.usual().address, anyway }) => {
      if (!this.#rests(word)) return;
      // one that has come back since the page asked where else it could go is not cut again
      if (anyway || this.#isStill) this.#options.push.move(address, anyway);
    },
    stopPush: () => this.leave(),
  };

  get word(): HostWord {
    return this.#word;
  }

  leave(): void {
    this.#say();
    this.#options.push.stop();
  }

  /** Before anybody else hears of it: what he says next rests on it. */
  take({ state }: PushReport): void {
    const { push } = this.#options;
    // it has come to nothing, and he decides about the next one
    if (!push.isActive && state !== StreamingState.STREAMING_STOPPED) this.#say();
    this.#isStill = state === StreamingState.CONNECTION_DISCONNECT;
    if (state === StreamingState.STREAMING_STARTED)
      this.#word = { ...this.#word, lostIn: undefined };
    const isComing = this.#word.live !== undefined && !push.isWanted;
    this.#state = isComing
      ? StreamingState.STREAMING_STARTING
      : lasting(state, this.#delayedUntil > 0);
    this.#tell();
  }

  #say(live?: string): void {
    const { number, live: last, lostIn } = this.#word;
    this.#word = { number: number + 1, live, lostIn: this.#isStill ? last : lostIn };
    this.#options.onLeave();
  }

  #rests(word: number): boolean {
    const holds = word === this.#word.number && this.#word.live !== undefined;
    if (!holds) this.#options.log("a push is refused: the host has said something else since");
    return holds;
  }

  #tell(): void {
    const { push, onChange } = this.#options;
    onChange({
      word: this.#word,
      push: this.#state,
      isPushing: push.isWanted,
      delayedUntil: this.#delayedUntil,
      isStill: this.#isStill,
    });
  }
}

/** The state that others show: what only passes leaves it as it is. */
function lasting(state: StreamingState, isDelayed: boolean): StreamingState {
  const { CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_REQUEST_URL } = StreamingState;
  if (state === CONNECTION_DISCONNECT || state === CONNECTION_CONNECT)
    return StreamingState.STREAMING_STARTED;
  // a delayed push has begun, and the host counts the seconds
  if (state === STREAMING_REQUEST_URL && !isDelayed) return StreamingState.STREAMING_STARTING;
  return state;
}
