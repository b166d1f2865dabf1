import { expect, test } from "vitest";

import { spokenText } from "#streaming/state/spokenText.ts";

test.each([
  ["666666 好看", [], "六六六六六六 好看"],
  ["6666", [], "六六六6"],
  ["🇨🇳加油👍", [], "符号加油符号"],
  ["1️⃣ 和 #1", [], "符号 和 #1"],
  ["看 www.a.cn", ["www.", ""], "看 符号a.cn"],
])("%s is read as %3$s", (text, rules, spoken) => {
  expect(spokenText(text, rules)).toBe(spoken);
});
