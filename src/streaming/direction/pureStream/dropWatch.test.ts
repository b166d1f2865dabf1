import { expect, test } from "vitest";

import { DropWatch } from "#streaming/direction/pureStream/dropWatch.ts";

const watched = (rate: number | undefined, seconds = 10) => {
  const watch = new DropWatch();
  watch.take({ rate: undefined, seconds, limit: 0.3, now: 0 });
  const now = [...Array(12).keys()].map((second) => second * 1000);
  return now.some((time) => watch.take({ rate, seconds, limit: 0.3, now: time }) !== undefined);
};

test.each([
  ["many losses over ten seconds", 0.35, 10, true],
  ["few", 0.29, 10, false],
  ["no stream to watch", undefined, 10, false],
  ["a service that does not say how long to look", 50, 0, false],
])("%s", (_, rate, seconds, isTooMuch) => expect(watched(rate, seconds)).toBe(isTooMuch));
