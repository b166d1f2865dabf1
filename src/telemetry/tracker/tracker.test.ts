import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { JsErrorPlugin } from "#telemetry/tracker/jsErrorPlugin.ts";
import { normalizeJsError } from "#telemetry/tracker/jsErrorRecord.ts";
import { OqmTracker, TrackerPluginType } from "#telemetry/tracker/oqmTracker.ts";
import { OqtCore } from "#telemetry/tracker/oqtCore.ts";
import { payloadsOf, payloadText } from "#telemetry/tracker/payload.ts";
import { trackerEventPlugin } from "#telemetry/tracker/trackerEventPlugin.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

class Core extends OqtCore {
  readonly sent: { config: URLSearchParams; records: Record<string, string>[] }[] = [];

  send(payload: string): void {
    const config = new URLSearchParams(payload);
    const records = config.get("msg")!.split("|");
    this.sent.push({
      config,
      records: records.map((each) => Object.fromEntries(new URLSearchParams(each))),
    });
  }

  get names(): (string | undefined)[][] {
    return this.sent.map(({ records }) => records.map(({ p1 }) => p1));
  }
}

test("a payload has the configuration once and each record encoded twice", () => {
  const records = [
    { p1: "a b", type: "event" },
    { p1: "c", empty: "", date: new Date(), type: "event" },
  ];
  expect(payloadText({ sdk_version: "3.3.14", pid: "p1" }, records)).toBe(
    "sdk_version=3.3.14&pid=p1&msg=p1%3Da%2520b%26type%3Devent%7Cp1%3Dc%26type%3Devent",
  );
});

test("records leave together after half a second, those of another configuration apart", () => {
  const core = new Core({ pid: "p" });
  core.log("event", { p1: "one" });
  vi.advanceTimersByTime(100);
  core.log("event", { p1: "two", list: [1, "a"] });
  vi.advanceTimersByTime(399);
  expect(core.sent).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(core.names).toEqual([["one", "two"]]);
  expect(core.sent[0]?.records[1]?.["list"]).toBe('[1,"a"]');

  core.log("event", { p1: "three" });
  core.setConfig({ pid: "p" }); // nothing new
  expect(core.sent).toHaveLength(1);
  core.setConfig({ uid: "7" });
  core.log("event", { p1: "four" }, { combo: false });
  expect(core.names.slice(1)).toEqual([["three"], ["four"]]);
  expect(core.sent.map(({ config }) => config.get("uid"))).toEqual([null, null, "7"]);
});

test("without its product's id a tracker waits, and keeps the first thousand", () => {
  const core = new Core({});
  for (let index = 0; index < 1001; index++) core.log("event", { p1: index });
  vi.advanceTimersByTime(5000);
  expect(core.sent).toEqual([]);
  core.setConfig("pid", "p");
  vi.advanceTimersByTime(500);
  expect(core.names.flat()).toEqual(Array.from({ length: 1000 }, (_, index) => String(index)));
});

test("long payloads are split, a record that is too long goes alone, a broken one is left out", () => {
  const broken: unknown[] = [];
  const records = ["a", "b", "\ud800", "c".repeat(100), "d"].map((p1) => ({ p1 }));
  const whole = payloadText({}, [{ p1: "a" }, { p1: "b" }]).length;
  const split = (limit: number) =>
    payloadsOf({}, records, limit, (_, record) => broken.push(record));
  expect(split(whole + 1).map((text) => text.length)).toEqual([whole, 110, 11]);
  expect(split(whole)).toHaveLength(4);
  expect(broken[0]).toEqual({ p1: "\ud800" });
});

function tracker() {
  const made = new OqmTracker(Core, {});
  made.usePlugins([
    { plugin: trackerEventPlugin, type: TrackerPluginType.EVENT },
    {
      plugin: JsErrorPlugin,
      type: TrackerPluginType.JS_ERROR,
      options: { disable_error: true, disable_unhandled_rejection: true, ignoreList: ["known"] },
    },
  ]);
  const last = () => {
    vi.advanceTimersByTime(500);
    const { ts: _, type: __, ...fields } = (made.oqtInstance as Core).sent.at(-1)?.records[0] ?? {};
    return fields;
  };
  return { made, last };
}

const eleven = Object.fromEntries(Array.from({ length: 11 }, (_, index) => [`f${index}`, index]));

test.each<[string, unknown, boolean, object]>([
  ["fields go by their order, ten at most", eleven, true, { p4: "OTHER", c1: "0", c10: "9" }],
  ["only a kind", { et: "EXP" }, true, { p1: "name", p4: "EXP" }],
  ["nothing", {}, true, { p1: "name", p4: "CLK" }],
  [
    "fields with their own names",
    { et: "EXP", c3: "x" },
    false,
    { p1: "name", p4: "EXP", c3: "x" },
  ],
])("an event with %s", (_, params, flatten, expected) => {
  const { made, last } = tracker();
  made.sendEvent("name", params, flatten);
  const fields = last();
  expect(fields).toMatchObject(expected);
  expect(Object.keys(fields)).toHaveLength(params === eleven ? 12 : Object.keys(expected).length);
});

test("an error tells where it happened, a known one is not told", () => {
  const { made, last } = tracker();
  made.sendJsError(new Error("known"));
  expect(last()).toEqual({});
  made.sendJsError(new TypeError("new"));
  expect(last()).toMatchObject({
    message: "new",
    url: expect.stringMatching(/tracker\.test\.ts$/) as unknown,
    error_type: "TypeError",
  });
});

test("a stack without end keeps its first lines and the last", () => {
  const lines = Array.from(
    { length: 3000 },
    (_, index) => `    at call${index} (${"f".repeat(30)}:1:2)`,
  );
  const { stack } = normalizeJsError({ message: "m", stack: `Error: m\n${lines.join("\n")}` })!;
  expect(String(stack).length).toBeLessThanOrEqual(100_010);
  expect(stack).toMatch(/^call0 .*\^\.\.\.\^call\d+ \(f+:1:2\)$/s);
});
