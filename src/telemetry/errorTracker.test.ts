import { afterEach, expect, test, vi } from "vitest";

import { settings } from "#common/settings.ts";
import { createErrorTracker } from "#telemetry/errorTracker.ts";
import { createVexoMonitor } from "#telemetry/main/createVexoMonitor.ts";

afterEach(() => vi.unstubAllGlobals());

/** The records that arrive, in the order of arrival. `answer` may fail. */
function start(answer: () => Promise<unknown> = () => Promise.resolve()) {
  const stored: Record<string, unknown> = { "app-version": "7.21.2", LIVE_ANCHOR_ENV: "pre" };
  const sent: Record<string, string>[] = [];
  vi.stubGlobal("fetch", async (address: string, request: { body: string }) => {
    expect(address).toBe(`${settings.errorTrackerAddress}/vexo.1.1`);
    await answer();
    const { gokey } = JSON.parse(request.body) as { gokey: string };
    const fields = [...new URLSearchParams(gokey)];
    sent.push(Object.fromEntries(fields.map(([key, value]) => [key, decodeURIComponent(value)])));
  });
  const tracker = createErrorTracker({ get: (key) => stored[key] }, createVexoMonitor);
  return { stored, sent, tracker };
}

test("a record names version, user and system as they are when it is sent", async () => {
  const { stored, sent, tracker } = start();
  tracker.logError(new TypeError("broken & gone"));
  Object.assign(stored, { "login-id": 2207735106, "login-name": "阿禾" });
  tracker.logCustom({ p1: "logger", msg: "[App]failed" });
  await expect.poll(() => sent).toHaveLength(2);

  const [error, line] = sent;
  expect(error).toMatchObject({ type: "error", msg: "broken & gone", version: "7.21.2" });
  expect(error).toMatchObject({ p5: "TypeError", p2: "", username: "", env: "daily", c1: "outer" });
  expect(error?.["uid"]).toMatch(/^[0-9a-f-]{36}$/);
  expect(line).toMatchObject({ type: "custom", p1: "logger", msg: "[App]failed" });
  expect(line).toMatchObject({ uid: "2207735106", username: "阿禾" });
  expect(line?.["sid"]).toBe(error?.["sid"]);
});

test("what is told without a network arrives when it is back, once and in order", async () => {
  vi.useFakeTimers();
  let isOnline = false;
  const { sent, tracker } = start(() => {
    const unreachable = new TypeError("fetch failed", { cause: { code: "ENETUNREACH" } });
    return isOnline ? Promise.resolve() : Promise.reject(unreachable);
  });
  for (const message of ["one", "two", "three"]) tracker.logError(new Error(message));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toEqual([]);
  isOnline = true;
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(sent.map(({ msg }) => msg)).toEqual(["one", "two", "three"]);
});

test("after a new start the old monitor sends nothing more, and records come once", async () => {
  const { sent, tracker } = start();
  tracker.reinstall();
  tracker.logError("again");
  await expect.poll(() => sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({ msg: "again" });
});
