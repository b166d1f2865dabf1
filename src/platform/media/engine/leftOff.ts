import type { Uuid } from "#platform/media/programme/programme.ts";
import type { SourceFacts } from "#platform/media/programme/running.ts";
import type { EngineStart, MediaPlace } from "#platform/media/protocol.ts";

/** How what plays (films, music, slides) stood when the engine before this one was lost. */
export interface LeftOff extends SourceFacts {
  readonly place: MediaPlace | undefined;
}

/** Viewers may have seen it until then. */
export const wasSeen = (left: LeftOff | undefined): boolean =>
  left !== undefined && left.width > 0 && !left.isCleared && !left.isLost;

export const leftOff = ({
  running,
  places,
}: Pick<EngineStart, "running" | "places">): Readonly<Record<Uuid, LeftOff>> =>
  Object.fromEntries(
    Object.entries(running.sources).map(([uuid, facts]) => [
      uuid,
      { ...facts, place: places[uuid] },
    ]),
  );
