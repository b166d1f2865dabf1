/*
 * Has the service send gifts to a running live and reads from the page which gift film is playing.
 * The name of the film's file carries the gift's level, so what plays can be told as a digit, and
 * a row of films as a string of digits. One live serves the whole test: first the row of films,
 * then the place where they play, and last the gift panel's move into a window of its own.
 */
import { join } from "node:path";

import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { near } from "../near.ts";
import { RESTARTS, test } from "../program.ts";
import {
  type Colour,
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  movingOut,
  receivedColours,
  signedIn,
  soon,
} from "../workbenchHost.ts";

const media = mediaFolder();
const RED: Colour = [200, 40, 40];
beforeAll(() => drawPicture(join(media, "red.png"), RED, 720, 1280));

/** The film of a gift that plays over that page now, by its level. */
const playing = (page: Page) =>
  page.evaluate(
    () => /(\d)\.webm/.exec(document.querySelector<HTMLVideoElement>("video[src]")?.src ?? "")?.[1],
  );

test(
  "gifts play one at a time, the dearest first, and follow their panel into its window",
  { timeout: 2 * RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    await dropFiles(page, [join(media, "red.png")]);
    await makeLive(page);
    await page.locator("#pagePanelReward").waitFor(soon);
    const { lives } = await program.service("state");
    const { id: liveId, topic } = lives[0]!;
    // what is given before the page listens is given to nobody
    await expect
      .poll(async () => (await program.service("state")).topics, soon)
      .toHaveProperty([topic]);
    const give = (level: 1 | 2 | 3, gift = `礼物${level}`) =>
      program.service("sendGift", { liveId, nick: "小满", gift, level });

    // the films are made when they are first wanted
    for (const level of [3, 1] as const) {
      // Each of these films plays to its end alone, so both have been made before several gifts
      // are sent at once.
      await give(level);
      await expect.poll(() => playing(page), soon).toBe(String(level));
      await expect.poll(() => playing(page), soon).toBeUndefined();
    }

    // Each call starts a new record, and the poll keeps calling the function that it returns. Only
    // changes are written down, and moments without a film are left out of the result: the samples
    // 3, 3, none, 1 give "31".
    const inOrder = () => {
      const order: (string | undefined)[] = [];
      return async () => {
        const now = await playing(page);
        if (now !== order.at(-1)) order.push(now);
        return order.filter(Boolean).join("");
      };
    };
    // a film that is none does not let the others wait; it is made by now, and the browser has kept nothing of it
    const broken = `http://content.orvlive.localhost:${program.servicePort}/made/gifts/2.webm`;
    expect((await fetch(broken, { method: "HEAD" })).ok).toBe(true);
    await program.service("addFault", { path: "/made/gifts/2.webm", answer: "RUBBISH" });
    const giveAll = async () => {
      await give(3, "一");
      await Promise.all([give(3, "二"), give(2), give(1)]);
    };
    // Not awaited before the poll, so that sampling begins while the gifts are still being sent
    // and the first film is not missed.
    const given = giveAll();
    await expect.poll(inOrder(), soon).toMatch(/^312?3$/);
    await given;
    await expect.poll(() => playing(page), soon).toBeUndefined();

    await goOnAir(page);
    const playIn = async (place: string) => {
      await page.getByRole("button", { name: "礼物特效" }).click(soon);
      await page.getByRole("menuitemradio", { name: place }).click(soon);
    };
    await playIn("在预览画面播放");
    await give(2, "三");
    // How far the film's box is from the preview's, in whole pixels. While no film plays this is
    // undefined, and the poll goes on; four zeros mean that the film lies exactly over the
    // preview.
    const besidePreview = () =>
      page.evaluate(() => {
        const [film, preview] = ["video[src]", "#previewContainer"].map((place) =>
          document.querySelector(place)?.getBoundingClientRect(),
        );
        const sides = ["x", "y", "width", "height"] as const;
        return film && sides.map((side) => Math.abs(Math.round(film[side] - preview![side])));
      });
    await expect.poll(besidePreview, soon).toEqual([0, 0, 0, 0]);
    // only the host sees it
    const heights = [0.1, 0.5, 0.9];
    // The viewers' picture is still that of red.png at all three heights, so the film over the
    // preview is not part of the stream.
    await expect
      .poll(() => receivedColours(program, heights), soon)
      .toEqual([RED, RED, RED].map(near));
    await playIn("在礼物区播放");

    await movingOut(page, "礼物明细").click(soon);
    const own = await program.window(WindowType.REWARD_DETAIL, soon.timeout);
    await give(2, "四");
    await expect.poll(() => playing(own), soon).toBe("2");
    // Looked at once, while the film is known to play in the panel's own window: the page must not
    // play it as well.
    expect(await playing(page)).toBeUndefined();
  },
);
