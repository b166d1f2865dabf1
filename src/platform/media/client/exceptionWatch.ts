import {
  type DetectedException,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { NetworkState } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import type { Statistics } from "#platform/media/protocol.ts";

/** The figures of one second. */
export interface WatchedFigures extends Pick<
  Statistics,
  "composedFps" | "cpuSystemUsage" | "cpuCurrentProcessUsage" | "memoryAvailable"
> {
  network: NetworkState;
  push: StreamingState;
  /** Viewers have no new picture, and the host reads so. */
  isStill: boolean;
  /** Pictures a second that the host has asked for. */
  wantedFps: number;
  /** Bytes of free memory below which programs are in danger. */
  memoryLimit: number;
}

/** A busy machine needs some seconds to go on the air: there is no line yet that could be bad. */
const beginnings: ReadonlySet<StreamingState> = new Set([
  StreamingState.STREAMING_STARTING,
  StreamingState.STREAMING_REQUEST_URL,
]);

/** Each must hold for so many seconds on end before viewers notice it. */
const troubles: readonly {
  type: ExceptionDetectType;
  tip: ExceptionTipType;
  seconds: number;
  holds(figures: WatchedFigures): boolean;
}[] = [
  {
    type: ExceptionDetectType.PERFORMANCE,
    tip: ExceptionTipType.LOW_FPS,
    seconds: 10,
    holds: ({ composedFps, wantedFps }) => composedFps < 0.8 * wantedFps,
  },
  {
    type: ExceptionDetectType.NETWORK,
    tip: ExceptionTipType.NETWORK_ERROR,
    seconds: 3,
    holds: ({ network, push, isStill }) =>
      network >= NetworkState.OVLIVE_NETWORK_BAD && !beginnings.has(push) && !isStill,
  },
  {
    type: ExceptionDetectType.STREAM_STATE,
    tip: ExceptionTipType.STREAM_ERROR,
    seconds: 3, // most are mended sooner, and the news would come after that
    holds: ({ isStill }) => isStill,
  },
  {
    type: ExceptionDetectType.PERFORMANCE,
    tip: ExceptionTipType.CPU_3RD_COST,
    seconds: 30,
    holds: ({ cpuSystemUsage, cpuCurrentProcessUsage }) =>
      cpuSystemUsage > 95 && cpuSystemUsage - cpuCurrentProcessUsage > 25,
  },
  {
    type: ExceptionDetectType.PERFORMANCE,
    tip: ExceptionTipType.MEMORY_3RD_COST,
    seconds: 30,
    holds: ({ memoryAvailable, memoryLimit }) => memoryAvailable < memoryLimit,
  },
];

/** Finds out when something goes wrong while a live runs, and remembers it for the end. */
export class ExceptionWatch {
  #isOn = false;
  /** Seconds on end, by trouble. */
  #lasting = new Map<ExceptionTipType, number>();
  /** What the last examination has found. */
  #examined: ReadonlySet<string> = new Set();
  #found = new Map<string, { seconds: number }>();

  get isOn(): boolean {
    return this.#isOn;
  }

  /** A new watch forgets the one before; the end of one keeps what it has found. */
  set(on: boolean): void {
    if (on && !this.#isOn) {
      this.#lasting = new Map();
      this.#examined = new Set();
      this.#found = new Map();
    }
    this.#isOn = on;
  }

  /** Gives what has just begun. */
  take(figures: WatchedFigures): DetectedException[] {
    if (!this.#isOn) return [];
    return troubles.flatMap(({ type, tip, seconds, holds }) => {
      const lasting = holds(figures) ? (this.#lasting.get(tip) ?? 0) + 1 : 0;
      this.#lasting.set(tip, lasting);
      if (lasting < seconds) return [];
      this.#remember(tip, lasting === seconds ? seconds : 1);
      return lasting === seconds ? [{ type, timestamp: Date.now(), data: { tips_type: tip } }] : [];
    });
  }

  /** The same for everything that an examination of the last so many seconds has found. */
  takeExamined(found: readonly DetectedException[], seconds: number): DetectedException[] {
    if (!this.#isOn) return [];
    const before = this.#examined;
    this.#examined = new Set(found.map(keyOf));
    for (const { data } of found) this.#remember(data?.tips_type ?? 0, seconds);
    return found.filter((exception) => !before.has(keyOf(exception)));
  }

  #remember(tip: number | string, seconds: number): void {
    const known = this.#found.get(String(tip))?.seconds ?? 0;
    this.#found.set(String(tip), { seconds: known + seconds });
  }

  /** By kind of trouble. */
  get exceptionList(): Readonly<Record<string, { seconds: number }>> {
    return Object.fromEntries(this.#found);
  }
}

const keyOf = ({ data }: DetectedException) => JSON.stringify([data?.tips_type, data?.args?.names]);
