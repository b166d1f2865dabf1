import { afterEach, expect, test, vi } from "vitest";

import { genTraceId, murmurHash } from "#telemetry/monitor/ids.ts";
import { filterAddress } from "#telemetry/monitor/pageInfo.ts";
import {
  getSendInfo,
  type LogRecord,
  type MonitorConfig,
  VexoCore,
} from "#telemetry/monitor/vexoCore.ts";

afterEach(() => void vi.useRealTimers());

function start(config: MonitorConfig = {}) {
  const sent: LogRecord[] = [];
  const monitor = new VexoCore(config);
  monitor.send = (record) => void sent.push(record);
  monitor.install();
  return { monitor, sent };
}

test.each([
  ["", ""],
  ["http://a/b", "http://a/b"],
  ["http://a/b?b=2&a=1", "http://a/b?a=1&b=2"],
  ["http://a/b?a=1&token=x&b=2", "http://a/b?a=1&b=2"],
  ["http://a/b?list=1&empty=&list=%E4%BD%A0+b?lost=1", "http://a/b?empty&list=1,%E4%BD%A0%20b"],
  ["b=2&token=x&a=1", "a=1&b=2"],
])("the address %s is told as %s", (address, told) => {
  expect(filterAddress(address, ["token"])).toBe(told);
});

test("every field of an error is there, and hooks see each record on its way", () => {
  const { monitor, sent } = start({ c2: "two", c11: "no dimension" });
  monitor.before("send", (record) => Object.assign(record as LogRecord, { version: "7" }));
  const seen = vi.fn();
  monitor.after("logError", seen);
  monitor.logError({ message: "Uncaught RangeError: too far" }, { extra: 1 });
  expect(sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({
    type: "error",
    msg: "Uncaught RangeError: too far",
    p1: "",
    p2: "",
    p3: "",
    p4: "",
    p5: "RangeError",
    p6: "",
    p7: "",
    p8: "",
    p9: "",
    extra: 1,
    times: 1,
    c2: "two",
    version: "7",
    env: "prod",
  });
  expect(sent[0]).not.toHaveProperty("c11");
  expect(seen).toHaveBeenCalledOnce();
});

test("a record waits for the fields that it must have, but not for ever", () => {
  vi.useFakeTimers();
  const { monitor, sent } = start({ requiredFields: ["uid"] });
  monitor.logCustom({ p1: "one" });
  expect(sent).toEqual([]);
  monitor.setConfig({ uid: "7" });
  expect(sent).toMatchObject([{ p1: "one", uid: "7" }]);

  const late = start({ requiredFields: ["uid"] });
  late.monitor.logCustom({ p1: "two" });
  vi.advanceTimersByTime(5000);
  expect(late.sent).toMatchObject([{ p1: "two" }]);
});

test("a share of the records says how many it stands for", () => {
  const random = vi.spyOn(Math, "random");
  const { monitor, sent } = start();
  for (const value of [0.2, 0.3]) {
    random.mockReturnValue(value);
    monitor.logCustom({ sampling: 0.25 });
  }
  random.mockRestore();
  expect(sent).toMatchObject([{ times: 4 }]);
});

test.each([
  ["", 0],
  ["hello", 0x248bfa47],
  ["hello, world", 0x149bbb7f],
  ["The quick brown fox jumps over the lazy dog.", 0xd5c48bfc],
])("the number of %j", (text, number) => expect(murmurHash(text)).toBe(number));

test("each page view has an id of its own, the page's life keeps one", () => {
  const { monitor, sent } = start();
  monitor.logPv();
  monitor.logPv();
  monitor.logPv({ changePage: false });
  const [first, second, third] = sent;
  expect(second?.["pv_id"]).not.toBe(first?.["pv_id"]);
  expect(third?.["pv_id"]).toBe(second?.["pv_id"]);
  expect(new Set(sent.map(({ sid }) => sid)).size).toBe(1);
});

test("performance has a log key of its own; ids of calls count up and begin again", () => {
  expect(getSendInfo("perf", "logs.example").TALLYX_URL).toBe("https://logs.example/vexo.1.2");
  expect(getSendInfo("custom").TALLYX_LOGKEY).toBe("/vexo.1.1");
  const counts = Array.from({ length: 9002 }, () => /^.{21}(\d+).{5}$/.exec(genTraceId())?.[1]);
  expect([counts[0], counts[9000], counts[9001]]).toEqual(["1000", "10000", "1000"]);
});
