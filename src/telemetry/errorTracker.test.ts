import { afterEach, expect, test, vi } from "vitest";

import { settings } from "#common/config/settings.ts";
import { createErrorTracker } from "#telemetry/errorTracker.ts";

afterEach(() => vi.unstubAllGlobals());

function start(answer: () => Promise<unknown>) {
  const stored: Record<string, unknown> = { "app-version": "7.21.2", LIVE_ANCHOR_ENV: "pre" };
  const sent: Record<string, unknown>[] = [];
  vi.stubGlobal("fetch", (address: string, request: { body: string }) => {
    expect(address).toBe(settings.errorTrackerAddress);
    sent.push(JSON.parse(request.body) as Record<string, unknown>);
    return answer();
  });
  return { stored, sent, tracker: createErrorTracker({ get: (key) => stored[key] }) };
}

test("a record names version, user and system as they are when it is sent", () => {
  const { stored, sent, tracker } = start(() => Promise.resolve());
  tracker.logError(new Error("broken"));
  Object.assign(stored, { "login-id": 2207735106, "login-name": "阿禾" });
  tracker.logCustom({ p1: "logger", msg: "[App]failed" });

  expect(sent[0]).toMatchObject({ type: "error", msg: "broken", version: "7.21.2", username: "" });
  expect(sent[0]?.["uid"]).toMatch(/^[0-9a-f-]{36}$/);
  expect(sent[1]).toMatchObject({ p1: "logger", msg: "[App]failed", uid: "2207735106" });
  expect(sent[1]).toMatchObject({ username: "阿禾", env: "daily", c1: "outer" });
});

test("a service that is down costs nothing: no error of its own, no pile of records", async () => {
  const { sent, tracker } = start(() => new Promise(() => undefined));
  for (let error = 0; error < 500; error++) tracker.logError(new Error("again"));
  expect(sent.length).toBeLessThan(50);

  const refused = start(() => Promise.reject(new TypeError("Failed to fetch")));
  refused.tracker.logError(new Error("once"));
  await new Promise((done) => setTimeout(done)); // an unhandled rejection would fail this file
  expect(refused.sent).toHaveLength(1);
});
