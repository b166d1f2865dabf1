import { expect, test } from "vitest";

import { withoutQueries } from "#common/text/withoutQueries.ts";

test.each([
  ['{"url":"http://a.b/c?login=1&x=2","id":3}', '{"url":"http://a.b/c?…","id":3}'],
  ["http://a.b/c wss://d?key=1 e?f", "http://a.b/c wss://d?… e?f"],
])("%s", (text, shown) => {
  expect(withoutQueries(text)).toBe(shown);
});
