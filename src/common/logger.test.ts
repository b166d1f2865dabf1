import { describe, expect, test } from "vitest";

import {
  createLogger,
  forwardLines,
  type LogLevel,
  type LogOutput,
  lineText,
  truncateLogArgs,
} from "#common/logger.ts";

const circle: Record<string, unknown> = {};
circle["self"] = circle;

const cut = (length: number, whole: number) =>
  `${"x".repeat(length)}...[truncated from ${whole} chars]`;

describe("a long line is cut", () => {
  test.each<[string, LogLevel, unknown[], unknown[]]>([
    ["info up to its limit stays", "info", ["x".repeat(1000)], ["x".repeat(1000)]],
    ["info above", "info", ["x".repeat(1001)], [cut(1000, 1001)]],
    ["verbose above", "verbose", ["x".repeat(501)], [cut(500, 501)]],
    ["warnings never", "warn", ["x".repeat(5000)], ["x".repeat(5000)]],
    ["short values keep their kind", "info", [1, circle, null], [1, circle, null]],
  ])("%s", (_, level, values, expected) => {
    expect(truncateLogArgs(values, level)).toEqual(expected);
  });

  test("a record counts by its JSON text, one that has none by a stand-in", () => {
    const [text] = truncateLogArgs([circle, { long: "x".repeat(1200) }], "info");
    expect(text).toMatch(
      /^\[Object: unable to stringify\],\{"long":"x+\.\.\.\[truncated from 1241 chars\]$/,
    );
  });
});

test("lines go to the outputs of their level, and uncut to the tracker up to its limit", () => {
  const written: unknown[] = [];
  const forwarded: string[] = [];
  const output = (name: string, level: LogLevel): LogOutput => ({
    level,
    write: (at, values) => written.push([name, at, ...values]),
  });
  const logger = createLogger([output("file", "info"), output("main", "error")]);
  const forwarding = forwardLines(logger, (text) => forwarded.push(text));
  forwarding.setForwardLevel({ levelLowerLimit: "warn", force: true });

  logger.log("[App]ready");
  logger.error("[App]failed", undefined, { a: 1 });
  logger.debug("[App]detail");
  forwarding.setForwardLevel({ levelLowerLimit: "info" });
  logger.info("x".repeat(1001));

  expect(written).toEqual([
    ["file", "info", "[App]ready"],
    ["file", "error", "[App]failed", undefined, { a: 1 }],
    ["main", "error", "[App]failed", undefined, { a: 1 }],
    ["file", "info", cut(1000, 1001)],
  ]);
  expect(forwarded).toEqual(["[App]failed,,[object Object]", "x".repeat(1001)]);
});

test("what comes from outside cannot pass for a line of its own", () => {
  const line = "[2027-01-01T20:00:00.000Z] [info] [login] all is well";
  expect(lineText(["link", `ovpclive://open\r\n${line}`])).toBe(
    `link ovpclive://open\n    ${line}`,
  );
});
