import { readdirSync } from "node:fs";
import { join } from "node:path";

import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";

/** What the workbench's page gets, once the worker serves it. */
async function read(program: Program, address: string): Promise<string> {
  const page = await program.window(WindowType.STREAMING);
  const isServed = () => page.evaluate(() => navigator.serviceWorker.controller !== null);
  await expect.poll(isServed).toBe(true);
  return page.evaluate((url) => fetch(url).then((answer) => answer.text()), address);
}

test(
  "a released asset is fetched once and comes from the store ever after, the program's pages never do",
  async ({ program }) => {
    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
    const address = await program.service("publishAsset", { name: "notice.txt", text: "一" });
    const fetched = async () =>
      (await program.service("calls", {})).filter(({ path }) => path.endsWith("notice.txt")).length;

    await program.end();
    await program.start();
    expect(await read(program, address)).toBe("一");
    expect(await fetched()).toBe(1);
    const folder = join(program.folders.profile, "Default/Service Worker/CacheStorage");
    const isWritten = () =>
      readdirSync(folder, { recursive: true }).some((name) => String(name).endsWith("_0"));
    await expect.poll(isWritten).toBe(true); // the browser does so a little later

    await program.end();
    await program.start();
    expect(await read(program, address)).toBe("一");
    expect(await fetched()).toBe(0);
    const page = await program.window(WindowType.STREAMING);
    const kept = await page.evaluate(async () => {
      const stores = await Promise.all((await caches.keys()).map((name) => caches.open(name)));
      return (await Promise.all(stores.map((store) => store.keys()))).flat().map(({ url }) => url);
    });
    expect(kept).toEqual([address]);
  },
  RESTARTS,
);
