import { PkResult } from "#renderer/base/tables/linkMic.ts";

/** Who leads a contest of several hosts. Scores come by host, as texts. */
export function pkResult(
  scores: Readonly<Record<string, { readonly score?: string | number }>>,
  selfId: string,
): PkResult {
  const { [selfId]: own, ...others } = scores;
  const score = Number(own?.score ?? 0);
  const rivals = Object.values(others)
    .map((rival) => Number(rival.score ?? 0))
    .toSorted((a, b) => a - b);
  const [lowest = 0] = rivals;
  const highest = rivals.at(-1) ?? 0;
  if (score < highest) return PkResult.LOSE;
  return score > lowest ? PkResult.WIN : PkResult.EVEN; // level with all: nobody leads
}

/** What is left of a round; times as the service tells them. */
export const msUntil = (start: number | string, end: number | string): number =>
  Math.max(0, Number(end) - Number(start));
