import { expect, test } from "vitest";

import { isOfLastHours } from "#services/logs/logFiles.ts";

test.each([
  ["main_2024_03_05_09.log", true],
  ["OvliveSDK_Server_2024_3_5_8.log", true],
  ["main_2024_03_05_07.log", false],
  ["main_2024_03_04_09.log", false],
  ["notes.log", false],
  ["config.json", false],
])("%s is of the last two hours: %s", (name, isRecent) => {
  const now = new Date(2024, 2, 5, 9, 59).getTime();
  expect(isOfLastHours(name, now)).toBe(isRecent);
});
