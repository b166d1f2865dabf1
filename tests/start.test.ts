import { once } from "node:events";

import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";

test("a second start ends by itself and leaves the program running", async ({ program }) => {
  await program.window(WindowType.LOGIN);
  const [code] = (await once(program.launch(), "exit")) as [number];
  expect(code).toBe(0);
  expect(program.process?.exitCode).toBeNull();
});

test("a page finds the program's globals before its own scripts run", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  const found = await page.evaluate(() => {
    const globals = globalThis as unknown as {
      zdvInfo: { version: string; windowType: string };
      QxnClient: { invokeMethod(name: string, payload: string): void };
      vgateHostSync: { sendSync(channel: string, ...args: unknown[]): unknown };
    };
    globals.QxnClient.invokeMethod("openWindow", JSON.stringify({ windowType: "about" }));
    const cookies = globals.vgateHostSync.sendSync(
      "IPC_HOST_VGATE_DEFAULT_SESSION_COOKIES_OPR",
      "get",
      {},
    );
    return { ...globals.zdvInfo, cookies };
  });
  expect(found).toMatchObject({ version: "7.21.2", windowType: "login", cookies: [] });
  await program.window(WindowType.ABOUT);
});
