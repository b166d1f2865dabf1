import { expect, onTestFinished, test } from "vitest";

import { MediaPlayState } from "#common/media.ts";
import { bytes } from "#platform/media/engine/pixels/picture.ts";
import { SlidesShow } from "#platform/media/engine/sources/slides.ts";
import { noFacts } from "#platform/media/programme/running.ts";
import type { MediaPlace } from "#platform/media/protocol.ts";

/** A plain picture's address. */
async function drawn(colour: string, size: number): Promise<{ value: string }> {
  const canvas = new OffscreenCanvas(size, size);
  const context = canvas.getContext("2d")!;
  context.fillStyle = colour;
  context.fillRect(0, 0, size, size);
  return { value: URL.createObjectURL(await canvas.convertToBlob()) };
}

test("after the loss of an engine the slides go on where they were, and rest if they rested", async () => {
  const place = { index: 1, total: 2, pos: 0, duration: 5000 };
  const media = MediaPlayState.PAUSED;
  const show = new SlidesShow({ event() {}, facts() {} }, { ...noFacts, media, place });
  onTestFinished(() => show.close());
  let now = 0;
  const after = (time: number) => {
    show.advance((now += time));
    const { picture } = show.texture;
    return picture && bytes[picture.y];
  };
  const files = await Promise.all([drawn("white", 40), drawn("black", 40)]);
  show.update({ slide_time: 5000, transition_speed: 0, files });
  await expect.poll(() => after(1)).toBe(16);
  expect([after(6000), after(6000)]).toEqual([16, 16]);
  show.control("play");
  after(6000);
  await expect.poll(() => after(1)).toBe(235);
});

test("a slide that he has turned is told at once: another engine or program goes on with it", async () => {
  let told = -1;
  const show = new SlidesShow({
    event: (_, info) => (told = (info as MediaPlace).index),
    facts() {},
  });
  onTestFinished(() => show.close());
  show.update({ files: await Promise.all([drawn("white", 40), drawn("black", 40)]) });
  let now = 1000;
  const shown = () => {
    show.advance(now++);
    return show.texture.picture;
  };
  await expect.poll(shown).toBeDefined();
  show.control("next");
  shown();
  expect(told).toBe(1);
});

test("slides that are added on the air leave the shown one in peace; an ended show can go on", async () => {
  const show = new SlidesShow({ event() {}, facts() {} });
  onTestFinished(() => show.close());
  let now = 0;
  /** The luma in the middle after so many milliseconds. */
  const after = (time: number) => {
    show.advance((now += time));
    const { picture } = show.texture;
    if (!picture) return undefined;
    return bytes[picture.y + (picture.height / 2) * picture.stride + picture.width / 2];
  };
  const settings = { transition: "fade", transition_speed: 1000, slide_time: 5000, loop: false };
  const [white, black, grey] = await Promise.all([
    drawn("white", 40),
    drawn("black", 600),
    drawn("rgb(128 128 128)", 40),
  ]);
  show.update({ ...settings, files: [white] });
  await expect.poll(() => after(1)).toBe(235);

  show.update({ ...settings, files: [black, white, grey] });
  await expect.poll(() => after(1) && show.texture.width).toBe(600); // it comes in its new frame
  expect([after(500), after(600)]).toEqual([235, 235]);

  const copy = await drawn("white", 600);
  show.update({ ...settings, files: [black, copy, grey] }); // as large as the frame
  for (let looks = 0; looks < 10; looks++) {
    expect(after(10)).toBe(235);
    await new Promise(requestAnimationFrame);
  }

  await expect.poll(() => after(1000)).toBe(126);
  expect([after(5000), after(5000)]).toEqual([126, 126]); // the end
  show.update({ ...settings, loop: true, files: [black, copy, grey] });
  await expect.poll(() => after(1000)).toBe(16);
});
