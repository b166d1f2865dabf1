import { SourceFrameStage } from "#common/sources.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";

/** What a source did in the last second. */
export interface SourceSecond {
  readonly source: Uuid;
  /** Pictures that a camera gave, and that it should give; absent for any other source. */
  readonly camera?: { readonly came: number; readonly wanted: number };
  /** Share of a picture's time that filtering and drawing it took. */
  readonly cost: number;
}

export interface SlowSource {
  readonly source: Uuid;
  readonly stage: SourceFrameStage;
}

/** So many bad seconds in a row are no accident. */
const PATIENCE = 10;
const FEWEST = 0.6;
const DEAREST = 0.5;

/** Finds the sources that make the programme stutter. Each is named once, and again only after a good second. */
export class SlowSources {
  #seconds = new Map<Uuid, number>();

  /** `isLate`: pictures of the programme were missed in that second. */
  second(sources: readonly SourceSecond[], isLate: boolean): SlowSource[] {
    const before = this.#seconds;
    this.#seconds = new Map();
    return sources.flatMap((second) => {
      const stage = stageOf(second, isLate);
      if (stage === undefined) return [];
      const count = (before.get(second.source) ?? 0) + 1;
      this.#seconds.set(second.source, count);
      return count === PATIENCE ? [{ source: second.source, stage }] : [];
    });
  }
}

/** On a machine that is too busy for everything every camera is slow, and none is to blame. */
function stageOf({ camera, cost }: SourceSecond, isLate: boolean): SourceFrameStage | undefined {
  if (isLate) return cost > DEAREST ? SourceFrameStage.SOURCE_PRE_RENDER : undefined;
  const isSlow = camera && camera.came > 0 && camera.came < FEWEST * camera.wanted;
  return isSlow ? SourceFrameStage.SOURCE_COLLECT : undefined;
}
