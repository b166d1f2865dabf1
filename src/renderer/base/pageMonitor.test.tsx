import { afterEach, expect, test, vi } from "vitest";

import type { LogRecord } from "#telemetry/monitor/vexoCore.ts";
import { createVexoMonitor, type PageMonitorConfig } from "#telemetry/page/createVexoMonitor.ts";
import { OqtWebCore } from "#telemetry/page/oqtWebCore.ts";

afterEach(() => void vi.restoreAllMocks());

/** A monitor of its own, and what it sends. */
function start(config: PageMonitorConfig) {
  const sent: LogRecord[] = [];
  vi.spyOn(navigator, "sendBeacon").mockImplementation((_address, body) => {
    const { gokey } = JSON.parse(body as string) as { gokey: string };
    const fields = [...new URLSearchParams(gokey)];
    sent.push(Object.fromEntries(fields.map(([key, value]) => [key, decodeURIComponent(value)])));
    return true;
  });
  const monitor = createVexoMonitor({ singleton: false, ...config });
  monitor.install();
  return { monitor, sent };
}

const rejected = (reason: unknown) =>
  new PromiseRejectionEvent("unhandledrejection", { promise: Promise.resolve(), reason });
const failed = (message: string) =>
  new ErrorEvent("error", { message, error: new Error(message), lineno: 3 });

/** What did not load says so by itself. */
function missing(): Event {
  const event = new Event("error");
  document.createElement("img").dispatchEvent(event);
  Object.defineProperty(event, "target", { value: document.createElement("img") });
  return event;
}

test.each<[string, PageMonitorConfig, Event, string[]]>([
  ["an error", {}, failed("broken"), ["broken"]],
  ["one that is known", { ignoreErrors: ["BROK"] }, failed("broken"), []],
  ["another one", { ignoreErrors: ["b.oken"] }, failed("broken"), ["broken"]],
  ["a script's error that nobody awaited", {}, rejected(new TypeError("gone")), ["gone"]],
  ["a word that nobody awaited", {}, rejected("gone"), []],
  ["every word", { enableAllRejection: true }, rejected("gone"), ["gone"]],
  ["a picture that is not there", {}, missing(), []],
])("%s is told as it should be", (_, config, event, messages) => {
  // the events go to the monitor alone: the test's own page would take them for its failures
  const listen = vi.spyOn(globalThis, "addEventListener");
  const { monitor, sent } = start(config);
  for (const [kind, listener] of listen.mock.calls)
    if (kind === event.type) (listener as (event: Event) => void)(event);
  monitor.uninstall();
  expect(sent.map(({ msg }) => msg)).toEqual(messages);
});

const say = (p1: string) => ({ action: "log", arguments: ["event", { p1 }, { combo: false }] });

test("scripts that know the tracker by its queue alone reach it, before and after it is there", () => {
  const page = globalThis as unknown as Record<
    string,
    { push(command: unknown): void } | undefined
  >;
  const record = vi.fn();
  Object.assign(globalThis, { tallyx: { record } });
  Object.assign(globalThis, { EARLY: [say("early")] });
  const core = new OqtWebCore({ pid: "p", queueGlobalName: "EARLY" });
  page["EARLY"]?.push(say("late"));
  expect(core.getConfig("platform")).toBe("web");
  const payloads = record.mock.calls.map(([key, type, payload, method]) => [
    key,
    type,
    /p1%3D(\w+)/.exec(String(payload))?.[1],
    method,
  ]);
  expect(payloads).toEqual([
    ["/oqt.1.1", "EXP", "early", "POST"],
    ["/oqt.1.1", "EXP", "late", "POST"],
  ]);
  Object.assign(globalThis, { tallyx: undefined });
});
