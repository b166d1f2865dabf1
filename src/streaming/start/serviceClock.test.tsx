import { afterEach, expect, test, vi } from "vitest";

import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { watchClockGap } from "#streaming/start/serviceClock.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const HOUR = 3_600_000;

test("the service's clock is asked again when the machine's has been set, until it answers", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const ask = vi.spyOn(liveConfigApi, "fetchServiceTime");
  ask.mockRejectedValueOnce(new Error("no line")).mockResolvedValue({ t: String(Date.now()) });
  const gaps: number[] = [];
  const end = watchClockGap((gap) => gaps.push(Math.round(gap / HOUR)));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ask).not.toHaveBeenCalled();

  const real = Date.now;
  vi.spyOn(Date, "now").mockImplementation(() => real() + 2 * HOUR);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(gaps).toEqual([-2]);
  end();
});
