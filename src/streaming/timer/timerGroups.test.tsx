import { afterEach, beforeEach, expect, test, vi } from "vitest";

import type { StreamSdk } from "#engine/streamSdk.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { runTimerGroups } from "#streaming/timer/timerGroups.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An engine with one timer source. */
function engineWith(settings: Record<string, unknown>) {
  const hooks: (() => void)[] = [];
  const source = {
    executeTransition() {},
    getSettings: () => JSON.stringify(settings),
    setSettings: (text: string) => Object.assign(settings, JSON.parse(text)),
    setLifeCycleHook: (_: string, hook: () => void) => hooks.push(hook),
  };
  const engine = { getSourceById: () => source } as unknown as StreamSdk;
  return { engine, remove: () => hooks.forEach((hook) => hook()) };
}

test("a countdown follows the clock, ends at zero and runs once however often it is started", () => {
  const settings = { text: "00:00:10" };
  const { engine } = engineWith(settings);
  const end = runTimerGroups(() => engine);
  StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_START", "a");
  StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_START", "a");
  expect(vi.getTimerCount()).toBe(1);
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

test("a deleted source takes its clock with it", () => {
  const { engine, remove } = engineWith({ showMode: 1 });
  const end = runTimerGroups(() => engine);
  StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_START", "b");
  expect(vi.getTimerCount()).toBe(1);
  remove();
  expect(vi.getTimerCount()).toBe(0);
  end();
});
