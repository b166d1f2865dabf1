import { expect, test } from "vitest";

import { bytes, release, reserve } from "#platform/media/engine/pixels/picture.ts";

test("a full memory refuses what is too much and keeps what it has", () => {
  const large = 600 * 1_048_576;
  const first = reserve(large);
  bytes[first] = 7;
  expect(() => reserve(large)).toThrow(WebAssembly.RuntimeError);
  expect(bytes[first]).toBe(7);
  release(first);
  expect(reserve(large)).toBe(first);
});
