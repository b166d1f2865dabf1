/*
 * Runs the program against a sound server of the tests' own, where a microphone can be pulled,
 * silenced and plugged in again, and checks what the host reads meanwhile. The second test goes on
 * with the window and the microphone that the first one leaves behind.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { startSoundServer, type TestSoundServer } from "../soundServer.ts";
import { goOnAir, makeLive, signedIn, soon } from "../workbenchHost.ts";

let server: TestSoundServer;
beforeAll(async () => {
  server = await startSoundServer();
  // PulseAudio clients take their server's address from this variable, so it has to be set before
  // the program starts.
  process.env["PULSE_SERVER"] = server.address;
});
// The server is undefined if its start failed, and then there is nothing to stop.
afterAll(() => server?.stop());

/** The device is there, and gives nothing. */
const silence = (on: boolean) =>
  server.pactl("set-source-mute", "@DEFAULT_SOURCE@", on ? "1" : "0");

/**
 * Only the presence of the data-lost attribute counts, so an empty value is a yes, too.
 */
const isMissedIn = (page: Page) =>
  page.getByRole("button", { name: "麦克风 静音" }).evaluate((sign) => "lost" in sign.dataset);

test("a host whose microphone is gone reads so wherever he looks for it, until it is there again", async ({
  program,
}) => {
  const pull = await server.plugMicrophone("voice", 400);
  const page = await signedIn(program);
  await page.getByRole("button", { name: "混音器" }).click();
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL);
  // All three places are read in one pass and compared together, so a poll passes only when they
  // agree.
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

test("on the air a host reads that nobody hears him for as long as it is so", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await makeLive(page);
  await goOnAir(page);
  const word = page.getByRole("alert").filter({ hasText: "观众听不到您的声音" });
  // Does not wait for the alert: while there is none the list is empty, which is how "nothing to
  // read" is checked.
  const read = () => word.locator("b").allInnerTexts();
  expect(await read()).toEqual([]);
  await silence(true);
  await expect.poll(read, soon).toEqual(["没声音"]);
  await silence(false);
  await expect.poll(read, soon).toEqual([]);
  // Muting by his own hand has to read differently from a device that gives nothing.
  await page.getByRole("button", { name: "麦克风 静音" }).click();
  await expect.poll(read, soon).toEqual(["已静音"]);
  await word.getByRole("button", { name: "取消静音" }).click();
  await expect.poll(read, soon).toEqual([]);
});
