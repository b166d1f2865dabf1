import type { Page } from "playwright-core";
import { expect } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { RESTARTS, test } from "../program.ts";
import { makeLive, signedIn, soon } from "../workbenchHost.ts";

/** The film of a gift that plays over that page now, by its level. */
const playing = (page: Page) =>
  page.evaluate(
    () => /(\d)\.webm/.exec(document.querySelector<HTMLVideoElement>("video[src]")?.src ?? "")?.[1],
  );

test(
  "gifts play one at a time, the dearest first, and follow their panel into its window",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    await page.locator("#pagePanelReward").waitFor(soon);
    const { lives } = await program.service("state");
    const liveId = lives[0]!.id;
    const give = (level: 1 | 2 | 3, gift = `礼物${level}`) =>
      program.service("sendGift", { liveId, nick: "小满", gift, level });

    await expect // the films are made when they are first asked for
      .poll(
        async () => {
          await give(3, `试${Date.now()}`);
          return playing(page);
        },
        { ...soon, interval: 2000 },
      )
      .toBe("3");
    await expect.poll(() => playing(page), soon).toBeUndefined();

    await give(3, "一");
    await give(3, "二");
    await give(2);
    await give(1);
    const order: (string | undefined)[] = [];
    await expect
      .poll(async () => {
        const now = await playing(page);
        if (now !== order.at(-1)) order.push(now);
        return order.filter(Boolean).join("");
      }, soon)
      .toBe("3123");

    const rewards = page.frameLocator("#pagePanelReward iframe");
    await rewards.getByRole("button", { name: "独立窗口" }).click(soon);
    const own = await program.window(WindowType.REWARD_DETAIL, soon.timeout);
    await give(2, "三");
    await expect.poll(() => playing(own), soon).toBe("2");
    expect(await playing(page)).toBeUndefined();
  },
);
