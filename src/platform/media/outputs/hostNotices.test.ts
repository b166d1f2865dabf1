import { expect, test } from "vitest";

import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import { HostNotices } from "#platform/media/outputs/hostNotices.ts";

const { RTC_RESOLUTION_CHANGED, RTC_VIDEO_ALG } = NativeCallbackType;

/** In which seconds which news comes, for a line's shares and the pictures composed in each second. */
function newsOf(seconds: readonly (readonly [lineShare: number, fps: number])[]) {
  const notices = new HostNotices();
  return seconds.flatMap(([lineShare, fps], second) =>
    notices
      .second({
        lineShare,
        size: { width: 720, height: 1280 },
        wantedFps: 25,
        cameraFps: 25,
        statistics: { fps, cpuCurrentProcessUsage: 30, cpuSystemUsage: 90 },
      })
      .map(({ type }) => [second, type]),
  );
}
const repeat = <Value>(count: number, value: Value) => Array.from({ length: count }, () => value);

test("a weak line is told once, and again after it was good for long", () => {
  const [good, weak] = [[1, 25] as const, [0.4, 25] as const];
  const seconds = [good, ...repeat(9, weak), ...repeat(10, good), weak, ...repeat(31, good), weak];
  expect(newsOf(seconds)).toEqual([
    [1, RTC_RESOLUTION_CHANGED],
    [52, RTC_RESOLUTION_CHANGED],
  ]);
});

test("a machine that is too slow is told as long as it is", () => {
  const seconds = [
    ...repeat(5, [1, 12] as const),
    [1, 25] as const,
    ...repeat(20, [1, 12] as const),
  ];
  expect(newsOf(seconds)).toEqual([
    [15, RTC_VIDEO_ALG],
    [25, RTC_VIDEO_ALG],
  ]);
});
