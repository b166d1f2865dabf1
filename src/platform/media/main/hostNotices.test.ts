/*
 * Plays lives second by second through one HostNotices and lists which notice came in which
 * second. The line test keeps the pictures at full rate and the machine test keeps the line whole,
 * so neither sets off the other's notice.
 */
import { expect, test } from "vitest";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { HostNotices } from "#platform/media/main/hostNotices.ts";

const { RTC_RESOLUTION_CHANGED, RTC_VIDEO_ALG } = NativeCallbackType;

type Second = readonly [lineShare: number, fps: number, lost?: number];

/** In which seconds which news comes, for a line's shares, the pictures of each second and those left out. */
function newsOf(seconds: readonly Second[]) {
  const notices = new HostNotices();
  // HostNotices takes the difference between totals, so the losses of each second are added up
  // here.
  let encodeDropedFrames = 0;
  return seconds.flatMap(([lineShare, fps, lost = 0], second) => {
    encodeDropedFrames += lost;
    return notices
      .second({
        lineShare,
        size: { width: 720, height: 1280 },
        wantedFps: 25,
        cameraFps: 25,
        statistics: {
          composedFps: fps,
          encodeDropedFrames,
          renderDropedFrames: 0,
          cpuCurrentProcessUsage: 30,
          cpuSystemUsage: 90,
        },
      })
      .map(({ type }) => [second, type]);
  });
}
const repeat = <Value>(count: number, value: Value) => Array.from({ length: count }, () => value);

test("a weak line is told once, and again after it was good for long", () => {
  const [good, weak] = [[1, 25] as const, [0.4, 25] as const];
  // The weak line is news in second 1. Ten good seconds are fewer than the 30 needed, so second 20
  // is silent; the 31 from 21 to 51 suffice, and 52 is told.
  const seconds = [good, ...repeat(9, weak), ...repeat(10, good), weak, ...repeat(31, good), weak];
  expect(newsOf(seconds)).toEqual([
    [1, RTC_RESOLUTION_CHANGED],
    [52, RTC_RESOLUTION_CHANGED],
  ]);
});

test.each<[string, readonly Second[], number[]]>([
  [
    "that is too slow is told as long as it is",
    [...repeat(5, [1, 12] as const), [1, 25], ...repeat(14, [1, 12] as const)],
    [9, 19],
  ],
  ["that loses some pictures again and again is told early", repeat(12, [1, 24, 2] as const), [9]],
  [
    "that stood still for a moment is not",
    [...repeat(9, [1, 25] as const), [1, 3, 22], [1, 9]],
    [],
  ],
])("a machine %s", (_, seconds, told) => {
  // Telling empties the ten watched seconds, hence 9 and then 19. Two lost pictures exceed 0.06 of
  // 25, which is 1.5, though 24 fps is fast enough.
  expect(newsOf(seconds)).toEqual(told.map((second) => [second, RTC_VIDEO_ALG]));
});
