import { uniqBy } from "lodash-es";

import type { DuringLiveTip, ReviewHeading } from "#renderer/diagnosis/detectConfig.ts";
import type { LiveReview } from "#renderer/diagnosis/exceptionDetectStore.ts";

/** What went wrong in a live, as the host reads it afterwards: by headings, each piece of advice once. */
export function assembleReview(
  exceptions: readonly string[],
  tips: Readonly<Partial<Record<string, DuringLiveTip>>>,
  headings: Readonly<Partial<Record<string, ReviewHeading>>>,
): LiveReview {
  const found = exceptions.flatMap((type) => tips[type] ?? []);
  const types = new Set(found.map(({ reviewType }) => String(reviewType)));
  const exceptionData = [...types].flatMap((type) => {
    const heading = headings[type];
    if (!heading) return [];
    const advice = found
      .filter(({ reviewType }) => String(reviewType) === type)
      .map(({ reviewData = [] }) => reviewData);
    const { desc, needMerge, mergeSeparator: separator = "" } = heading;
    if (!needMerge) return [{ desc, data: advice[0] ?? [] }];
    const merged = uniqBy(advice.flat(), "suggestionType");
    return [{ desc, data: merged.map((data) => ({ data, separator })) }];
  });
  return { exceptionData };
}
