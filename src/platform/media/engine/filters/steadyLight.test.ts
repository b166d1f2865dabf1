import { expect, test } from "vitest";

import { SteadyLight } from "#platform/media/engine/filters/steadyLight.ts";
import { bytes, clear, newPicture } from "#platform/media/engine/pixels/picture.ts";

const [width, height] = [64, 64];

/** The picture's light after each of so many pictures of a camera whose own changes. */
function seen(light: SteadyLight, camera: (index: number) => number, pictures: number): number[] {
  const picture = newPicture(width, height);
  return Array.from({ length: pictures }, (_, index) => {
    clear(picture);
    bytes.fill(camera(index), picture.y, picture.y + width * height);
    light.apply(picture);
    return bytes[picture.y] ?? 0;
  });
}

const hunting = (index: number) => (index % 50 < 25 ? 100 : 140);

test("a camera whose light goes up and down is seen in one light", () => {
  const late = seen(new SteadyLight(), hunting, 400).slice(-100);
  // what is left are the pictures in which the camera itself has jumped
  expect(late.filter((luma) => Math.abs(luma - 120) > 8).length).toBeLessThan(30);
});

test("a dark room is lifted, and one that is lit well stays as it is", () => {
  expect(seen(new SteadyLight(), () => 60, 50).at(-1)).toBeGreaterThan(80);
  expect(seen(new SteadyLight(), () => 120, 50).at(-1)).toBe(120);
});
