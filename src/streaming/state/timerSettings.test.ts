import { expect, test } from "vitest";

import {
  afterTimerChange,
  secondsOf,
  textAtStart,
  editorConfigOf,
  timeText,
} from "#streaming/state/timerSettings.ts";

const now = new Date("2026-05-01T10:00:00").getTime();

test("hours are not cut to two digits", () => {
  expect(timeText(secondsOf("100:00:00") - 1)).toBe("99:59:59");
  expect(timeText(360_000)).toBe("100:00:00");
  expect(timeText(-5)).toBe("00:00:00");
});

test("a counter begins with its length, or with what is left until its moment", () => {
  const timePicker = "2026-05-01 12:30:00";
  expect(textAtStart({ timePicker }, now)).toBe("12:30:00");
  expect(textAtStart({ counterMode: 1, timePicker }, now)).toBe("02:30:00");
  expect(textAtStart({ text: "" }, now)).toBe("00:00:00");
});

test("a new colour leaves a running timer alone, a new time ends it", () => {
  const green = { key: "fontColor", value: { r: 28, g: 28, b: 30 } } as const;
  const coloured = afterTimerChange({}, green, now);
  expect(coloured).toEqual({ settings: { color: 1_973_276 }, endsTimer: false });
  expect(editorConfigOf(coloured.settings).fontColor).toEqual(green.value);
  const font = afterTimerChange({ font: { size: 80 } }, { key: "font", value: "宋体" }, now);
  expect(font.settings.font).toEqual({ face: "宋体", size: 80 });
  const change = { key: "timePicker", value: "2026-05-01 00:00:10" } as const;
  expect(afterTimerChange({}, change, now)).toMatchObject({
    settings: { text: "00:00:10" },
    endsTimer: true,
  });
});
