/*
 * Puts the program on the air with a camera element, a microphone sound and three comments, then
 * writes a screenshot of the workbench page to docs/desk.png. The sound server must run and both
 * environment variables must be set before the test first asks for `program`, because the first
 * start copies `process.env` for the processes it launches.
 */
import { mkdirSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";

import sharp from "sharp";
import { afterAll, beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { startSoundServer, type TestSoundServer } from "../soundServer.ts";
import { goOnAir, makeLive, signedIn, soon } from "../workbenchHost.ts";

process.env["WORKBENCH_STAND_IN_DEVICES"] = "1"; // somebody before the camera
let server: TestSoundServer;
beforeAll(async () => {
  server = await startSoundServer();
  await server.plugMicrophone("voice", 400);
  process.env["PULSE_SERVER"] = server.address;
});
afterAll(() => server?.stop());

test("the desk on the air, as docs/desk.png", async ({ program }) => {
  const page = await signedIn(program);
  await page.getByRole("button", { name: "添加元素" }).click();
  const chooser = await program.window(WindowType.CREATE_SOURCE);
  await chooser.getByRole("button", { name: "摄像头", exact: true }).click(soon);
  const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
  await editor.close();
  await makeLive(page, "周日晚间专场");
  await goOnAir(page);
  await page.getByText(/^直播中/).waitFor(soon);

  const { lives } = await program.service("state");
  const liveId = lives[0]!.id;
  // One after another, each awaited, so that the service gets the comments in the order written
  // here and the picture shows the same talk each time.
  for (const [nick, content] of [
    ["小满", "主播晚上好！"],
    ["阿哲", "这件有其他颜色吗？"],
    ["木子", "已经下单啦"],
  ] as const)
    await program.service("comment", { liveId, nick, content });
  await sleep(5000); // the comments come, and what was told of the start has gone
  const picture = await page.screenshot();
  mkdirSync("docs", { recursive: true });
  await sharp(picture).png({ palette: true, quality: 80 }).toFile("docs/desk.png");
  expect(picture.length).toBeGreaterThan(0);
});
