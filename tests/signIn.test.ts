import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";

test("a host signs in once; the next start still knows him", async ({ program }) => {
  const workbench = await program.window(WindowType.STREAMING);
  await workbench.evaluate(() => {
    const { QxnClient } = globalThis as unknown as {
      QxnClient: { invokeMethod(name: string, payload: string): void };
    };
    QxnClient.invokeMethod("openWindow", JSON.stringify({ windowType: "login" }));
  });
  await program.signIn();
  await expect.poll(() => program.isOpen(WindowType.LOGIN), { timeout: 10_000 }).toBe(false);
  expect(program.isOpen(WindowType.STREAMING)).toBe(true);
  const signedIn = {
    "login-name": "阿禾的青瓷铺",
    "login-cookie": expect.stringMatching(/^sealed:/),
  };
  await expect.poll(() => program.stored("config")).toMatchObject(signedIn);

  await program.end();
  await program.start();
  const again = await program.window(WindowType.STREAMING);
  const cookies = await again.evaluate(() => {
    const { vgateHostSync } = globalThis as unknown as {
      vgateHostSync: { sendSync(channel: string, ...args: unknown[]): { name: string }[] };
    };
    const channel = "IPC_HOST_VGATE_DEFAULT_SESSION_COOKIES_OPR";
    return vgateHostSync.sendSync(channel, "get", {}).map(({ name }) => name);
  });
  expect(cookies).toContain("cookie2");
});
