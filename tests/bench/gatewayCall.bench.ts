import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { openProbe } from "../gateway/probe.ts";
import { test } from "../program.ts";
import { hold } from "./figure.ts";

const TURNS = 100;

/**
 * What a signed call of the gateway costs a page above fetching the same answer from the same
 * address. The two take turns: nothing else is comparable on a machine that others use.
 */
test("gateway call", async ({ program }) => {
  await program.signIn();
  await expect.poll(() => program.isOpen(WindowType.LOGIN), { timeout: 40_000 }).toBe(false);
  const { page } = await openProbe(program);
  const [call, bare] = await page.evaluate<[number, number]>(`(async () => {
    const time = async (work) => {
      const start = performance.now();
      await work();
      return performance.now() - start;
    };
    const median = (times) => times.toSorted((a, b) => a - b)[times.length >> 1];
    await probe.listRooms();
    const { name: address } = performance
      .getEntriesByType("resource")
      .findLast(({ name }) => name.includes("room.list"));
    const [calls, fetches] = [[], []];
    for (let turn = 0; turn < ${TURNS}; turn++) {
      calls.push(await time(() => probe.listRooms()));
      fetches.push(await time(async () =>
        (await fetch(address, { credentials: "include" })).text()));
    }
    return [median(calls), median(fetches)];
  })()`);
  const unit = "ms more than a bare fetch of the same answer";
  hold({ name: "gateway call", value: call - bare, bound: 2, unit });
}, 180_000);
