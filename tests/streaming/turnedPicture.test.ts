/*
 * Drags a picture while the stream switches between wide and tall, then compares two accounts of
 * where it lies. One is measured from red pixels in a screenshot of the preview, the other is
 * worked out from the transform and stream size that the page holds. They may differ while things
 * settle, but must soon agree to within four pixels.
 */
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { range } from "lodash-es";
import type { Page } from "playwright-core";
import sharp from "sharp";
import { beforeAll, expect } from "vitest";

import { test } from "../program.ts";
import {
  type Colour,
  drawPicture,
  dropFiles,
  mediaFolder,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const RED: Colour = [224, 32, 32];
/** Milliseconds from one step of the host's mouse to the next. */
const HAND = 16;
const media = mediaFolder();
const picture = join(media, "picture.png");
beforeAll(() => drawPicture(picture, RED, 400, 300));

interface Workbench {
  store: {
    streaming: {
      streamSdk: {
        setStreamSettings(settings: object): void;
        getStreamSettings(): { base_width: number; base_height: number };
        getCurrentScene(): { sources: readonly { name: string; layer: { transform: Place } }[] };
      };
    };
  };
}
interface Place {
  readonly x: number;
  readonly y: number;
  readonly scaleX: number;
}

/** Where the preview shows the picture, from the left edge and in width, in pixels of the window. */
async function seen(page: Page) {
  const preview = sharp(await page.locator("#previewContainer").screenshot()).removeAlpha();
  const { data, info } = await preview.raw().toBuffer({ resolveWithObject: true });
  const { width, height } = info;
  // Leaves room around RED for scaling, yet a pixel blended half with black has a red of 112 and
  // does not count.
  const isRed = (at: number) => data[at]! > 180 && data[at + 1]! < 80 && data[at + 2]! < 80;
  const columns = range(width).map((x) => range(height).some((y) => isRed((y * width + x) * 3)));
  // Without any red this gives a left of -1 and a width of 0, so a poll on the width also waits
  // for the picture to appear.
  return { left: columns.indexOf(true), width: columns.filter(Boolean).length };
}

/** The same as the page knows it, on which the host's mouse works. */
async function known(page: Page) {
  const { x, scaleX, base_width, base_height } = await page.evaluate(() => {
    const { streamSdk } = (globalThis as unknown as Workbench).store.streaming;
    const { sources } = streamSdk.getCurrentScene();
    const { transform } = sources.find(({ name }) => name === "picture.png")!.layer;
    return { ...transform, ...streamSdk.getStreamSettings() };
  });
  const { width = 0, height = 0 } = (await page.locator("#previewContainer").boundingBox()) ?? {};
  // The stream is fitted whole into the preview and centred. For a preview of 800 by 600 and a
  // stream of 1080 by 1920 the scale is 0.3125, the image 337.5 wide and the margin 231.25; a
  // picture at x 100 then begins at 262.5. The 400 below is the width in which the picture was
  // drawn.
  const scale = Math.min(width / base_width, height / base_height);
  const margin = (width - base_width * scale) / 2;
  const left = margin + x * scale;
  const right = Math.min(left + 400 * scaleX * scale, width - margin); // what is beside it is not seen
  return { left, width: right - left };
}

test("a picture that is dragged while the stream changes its shape lies where its frame is", async ({
  program,
}) => {
  const page = await signedIn(program);
  await dropFiles(page, [picture]);
  await expect.poll(async () => (await seen(page)).width, soon).toBeGreaterThan(50);
  // Twice each way, so that later rounds start from wherever the last drag has left the picture.
  for (const isWide of [true, false, true, false]) {
    const { left, width } = await seen(page);
    const box = (await page.locator("#previewContainer").boundingBox())!;
    // Grabs the picture where it is seen, at half the preview's height, which it therefore has to
    // cover.
    const [x, y] = [box.x + left + width / 2, box.y + box.height / 2];
    await page.mouse.move(x, y);
    await page.mouse.down();
    let turn: Promise<void> | undefined;
    for (let step = 0; step < 40; step++) {
      await page.mouse.move(x + step, y + 10);
      // Not awaited here: the remaining 29 moves have to fall into the time in which the stream
      // changes.
      if (step === 10)
        turn = page.evaluate((IsLandscape) => {
          const { streamSdk } = (globalThis as unknown as Workbench).store.streaming;
          streamSdk.setStreamSettings({ IsLandscape });
        }, isWide);
      await sleep(HAND);
    }
    await page.mouse.up();
    // Awaited after the release, so that the change is through before the comparison and a failure
    // in the page fails the test.
    await turn;
    const apart = async () => {
      const [frame, shown] = [await known(page), await seen(page)];
      return Math.max(Math.abs(frame.left - shown.left), Math.abs(frame.width - shown.width));
    };
    await expect.poll(apart, soon).toBeLessThan(4);
  }
});
