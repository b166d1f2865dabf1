import { expect, test, vi } from "vitest";

import { bindEvent, getXPath, queryToObj } from "#telemetry/page/pageTools.ts";

test("a query's pairs are read as they stand", () => {
  expect(queryToObj("a=1&b=%20&c=x=y&d")).toEqual({ a: "1", b: "%20", c: "x", d: undefined });
  expect(queryToObj("a=1; b=2", "; ")).toEqual({ a: "1", b: "2" });
});

test("an element is told by its place, as deep as is asked", () => {
  document.body.innerHTML = '<main id="page"><ul class="list long"><li></li></ul></main>';
  const entry = document.querySelector("li")!;
  expect(getXPath(entry, 3)).toBe("main#page > ul.list.long > li");
  expect(getXPath(entry, 1)).toBe("li");
});

test("a listener hears until it is ended", () => {
  const heard = vi.fn<() => void>();
  const end = bindEvent(document.body, "click", heard);
  document.body.click();
  end();
  document.body.click();
  expect(heard).toHaveBeenCalledOnce();
});
