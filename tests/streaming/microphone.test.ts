import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { startSoundServer, type TestSoundServer } from "../soundServer.ts";
import { signedIn } from "../workbenchHost.ts";

let server: TestSoundServer;
beforeAll(async () => {
  server = await startSoundServer();
  process.env["PULSE_SERVER"] = server.address;
});
afterAll(() => server?.stop());

const isMissedIn = (page: Page) =>
  page.getByRole("button", { name: "麦克风 静音" }).evaluate((sign) => "lost" in sign.dataset);

test("a host whose microphone is gone reads so wherever he looks for it, until it is there again", async ({
  program,
}) => {
  const pull = await server.plugMicrophone("voice", 400);
  const page = await signedIn(program);
  await page.getByRole("button", { name: "混音器" }).click();
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL);
  const told = async () => [
    await isMissedIn(page),
    await isMissedIn(mixer),
    await page.getByRole("status").filter({ hasText: "没有声音" }).isVisible(),
  ];
  await expect.poll(told).toEqual([false, false, false]);
  await pull();
  await expect.poll(told).toEqual([true, true, true]);
  await server.plugMicrophone("voice", 400);
  await expect.poll(told).toEqual([false, false, false]);
});
