import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { StreamingEventBus } from "#renderer/base/buses.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { runTimerGroups } from "#streaming/timer/timerGroups.ts";

// what the host is told has a clock of its own
vi.mock("#renderer/ui/toast.tsx", () => ({ toast: { info() {}, success() {}, error() {} } }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An engine with one timer source. */
function engineWith(settings: Record<string, unknown>) {
  const source = {
    uuid: "uuid",
    executeTransition() {},
    settings,
    change: (changes: object) => Object.assign(settings, changes),
  };
  const shown = { scenes: [{}], getSourceById: () => source, getSourceByUuid: () => source };
  return shown as unknown as StreamSdk;
}
const press = () => StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_START", "a");

test("a countdown follows the clock, ends at zero and runs once however often it is started", () => {
  const settings = { text: "00:00:10" };
  const streamSdk = engineWith(settings);
  const end = runTimerGroups(() => streamSdk);
  press();
  press();
  expect(vi.getTimerCount()).toBe(1);
  vi.setSystemTime(Date.now() + 4); // no tick is quite in time
  vi.advanceTimersByTime(3000);
  expect(settings.text).toBe("00:00:07");
  vi.setSystemTime(Date.now() + 5000); // the page was busy
  vi.advanceTimersByTime(1000);
  expect(settings.text).toBe("00:00:01");
  vi.advanceTimersByTime(1000);
  expect(settings.text).toBe("00:00:00");
  expect(vi.getTimerCount()).toBe(0);
  end();
});

test("a countdown outlives its engine and a page that crashes, and goes with its source", () => {
  const settings = { text: "00:01:00" };
  let streamSdk: StreamSdk | undefined = engineWith(settings);
  runTimerGroups(() => streamSdk);
  press();
  vi.clearAllTimers(); // the page has crashed
  streamSdk = undefined;
  const end = runTimerGroups(() => streamSdk);
  vi.advanceTimersByTime(5000);
  streamSdk = engineWith(settings);
  vi.advanceTimersByTime(1000);
  expect(settings.text).toBe("00:00:54");
  streamSdk.getSourceByUuid = () => undefined;
  vi.advanceTimersByTime(1000);
  expect(vi.getTimerCount()).toBe(0);
  end();
});
