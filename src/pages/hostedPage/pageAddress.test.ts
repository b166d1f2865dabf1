import { expect, test } from "vitest";

import { growsLong, kindOf, needsLive, withOwnHead } from "#pages/hostedPage/pageAddress.ts";

const info = (fields: object) => encodeURIComponent(JSON.stringify(fields));

test("a page's own title and cross give way to the window's", () => {
  const address = `https://a/b?x=1&pageInfo=${info({ title: "商品", closeable: true, id: 7 })}`;
  const { searchParams } = new URL(withOwnHead(address));
  expect(JSON.parse(searchParams.get("pageInfo")!)).toEqual({ title: "", closeable: false, id: 7 });
  expect(searchParams.get("x")).toBe("1");
  expect(withOwnHead("https://a/b?x=1")).toBe("https://a/b?x=1");
  expect(() => withOwnHead("https://a/b?pageInfo=none")).toThrow(SyntaxError);
});

test.each([
  ["", "UNKNOW", true, false],
  ["https://a/app/mqv/live-message/index.html", "UNKNOW", false, false],
  ["https://a/app/mqv/live-commodity-list/index.html", "UNKNOW", false, true],
  ["https://a/app/brivo/ovra-commodity-list/index.html", "commodity-list", false, true],
  [
    `https://a/brivo/ovra-commodity-selector/?pageInfo=${info({})}`,
    "commodity-selector",
    true,
    false,
  ],
])("%s", (address, kind, isOfLive, isWatched) => {
  expect([kindOf(address), needsLive(address), growsLong(address)]).toEqual([
    kind,
    isOfLive,
    isWatched,
  ]);
});
