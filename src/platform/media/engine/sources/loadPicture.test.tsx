import { expect, onTestFinished, test, vi } from "vitest";

import { Texture } from "#platform/media/engine/pixels/texture.ts";
import { loadPicture } from "#platform/media/engine/sources/loadPicture.ts";

test("a picture whose first request the browser drops, as when the network changes, is there all the same", async () => {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext("2d")!.fillRect(0, 0, 40, 30);
  const address = URL.createObjectURL(await canvas.convertToBlob());
  const dropped = vi.spyOn(globalThis, "fetch").mockRejectedValueOnce(new TypeError("dropped"));
  onTestFinished(() => dropped.mockRestore());
  const texture = new Texture();
  await loadPicture(address, texture, new AbortController().signal);
  expect([texture.width, texture.height]).toEqual([40, 30]);
});
