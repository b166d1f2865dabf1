import { BaseSequencer, type TestSpecification } from "vitest/node";

/** A clean checkout knows no times, so the largest files begin first; these are small and wait for a minute. */
const LONG_WAITS = [
  "/minimised.test.ts",
  "/heartbeat.test.ts",
  "/support/crashes.test.ts",
  "/media/faults.test.ts",
];

const isLong = ({ moduleId }: TestSpecification) =>
  LONG_WAITS.some((name) => moduleId.endsWith(name));

/** Nothing long is left for the end, when one test would keep the whole machine waiting. */
export class LongWaitsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- the sequencer has its own
    const sorted = await super.sort(files);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}
