import { BaseSequencer, type TestSpecification } from "vitest/node";

/** A clean checkout knows no times, so the largest files begin first, but for these. */
const LONG_WAITS = ["/minimised", "/heartbeat", "/support/crashes", "/media/faults"];
/** Several programs on the air, or many starts; the longest first. */
const LONG = [
  "/lastWord",
  "/guestCalls",
  "/calls",
  "/hostsTogether",
  "/recovery",
  "/standstill",
  "/media/hanging",
  "/workbench",
];

/** Behind them all for one that is not among them. */
function placeIn(names: readonly string[], { moduleId }: TestSpecification): number {
  const place = names.findIndex((name) => moduleId.endsWith(`${name}.test.ts`));
  return place === -1 ? names.length : place;
}

/**
 * What waits for a minute and costs little begins first, then the longest: nothing long is left for the end, when one
 * test would keep the whole machine waiting.
 */
function rank(file: TestSpecification): number {
  if (placeIn(LONG_WAITS, file) < LONG_WAITS.length) return 0;
  return file.project.name === "program" ? 2 + placeIn(LONG, file) : 1;
}

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- the sequencer has its own
    const sorted = await super.sort(files);
    return sorted.toSorted((a, b) => rank(a) - rank(b));
  }
}
