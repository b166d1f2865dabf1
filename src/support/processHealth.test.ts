import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { ProcessHealthHandle } from "#support/processHealth.ts";
import type { SupportLog } from "#support/supportLog.ts";
import { HealthProcessType } from "#telemetry/healthReport.ts";

// whatever else runs beside the test
vi.mock("#platform/system/processorTime.ts", () => ({ ownTime: () => ({ ran: 0, waited: 0 }) }));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const fallSilent = () => vi.advanceTimersByTime(30_000);

test("each page that hangs is reported once, also one in the place of a page that has died", () => {
  const report = vi.fn();
  const log: SupportLog = { info() {} };
  const health = new ProcessHealthHandle({ log, report });
  const { STREAMING } = HealthProcessType;
  const gone = 2 ** 30;
  health.processHealth(STREAMING, gone);
  health.processHealth(STREAMING, process.pid);
  fallSilent();
  expect(report.mock.calls).toEqual([[STREAMING, 1]]);

  health.processHealth(STREAMING, process.ppid);
  fallSilent();
  expect(report.mock.calls).toEqual([
    [STREAMING, 1],
    [STREAMING, 2],
  ]);
  health.destory();
});
