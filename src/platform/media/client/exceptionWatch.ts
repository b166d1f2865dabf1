import { ExceptionTipType } from "#common/diagnosis/exceptionDetectTypes.ts";
import { NetworkState } from "#common/stream/networkState.ts";
import type { Statistics } from "#platform/media/protocol.ts";

/** The figures of one second. */
export interface WatchedFigures extends Pick<
  Statistics,
  "fps" | "cpuSystemUsage" | "memoryAvailable"
> {
  network: NetworkState;
  /** Pictures a second that the host has asked for. */
  wantedFps: number;
}

const SCARCE_MEMORY = 500 * 1_048_576;

/** Each must hold for so many seconds on end before viewers notice it. */
const troubles: readonly {
  tip: ExceptionTipType;
  seconds: number;
  holds(figures: WatchedFigures): boolean;
}[] = [
  {
    tip: ExceptionTipType.LOW_FPS,
    seconds: 10,
    holds: ({ fps, wantedFps }) => fps < 0.8 * wantedFps,
  },
  {
    tip: ExceptionTipType.NETWORK_ERROR,
    seconds: 3,
    holds: ({ network }) => network >= NetworkState.OVLIVE_NETWORK_BAD,
  },
  {
    tip: ExceptionTipType.CPU_3RD_COST,
    seconds: 30,
    holds: ({ cpuSystemUsage }) => cpuSystemUsage > 95,
  },
  {
    tip: ExceptionTipType.MEMORY_3RD_COST,
    seconds: 30,
    holds: ({ memoryAvailable }) => memoryAvailable < SCARCE_MEMORY,
  },
];

/** Remembers what went wrong while a live ran. */
export class ExceptionWatch {
  #isOn = false;
  /** Seconds on end, by trouble. */
  #lasting = new Map<ExceptionTipType, number>();
  #found = new Map<ExceptionTipType, { seconds: number }>();

  /** A new watch forgets the one before; the end of one keeps what it has found. */
  set(on: boolean): void {
    if (on && !this.#isOn) {
      this.#lasting = new Map();
      this.#found = new Map();
    }
    this.#isOn = on;
  }

  take(figures: WatchedFigures): void {
    if (!this.#isOn) return;
    for (const { tip, seconds, holds } of troubles) {
      const lasting = holds(figures) ? (this.#lasting.get(tip) ?? 0) + 1 : 0;
      this.#lasting.set(tip, lasting);
      if (lasting < seconds) continue;
      const known = this.#found.get(tip)?.seconds ?? 0;
      this.#found.set(tip, { seconds: known + (lasting === seconds ? seconds : 1) });
    }
  }

  /** By kind of trouble. */
  get exceptionList(): Readonly<Record<string, { seconds: number }>> {
    return Object.fromEntries(this.#found);
  }
}
