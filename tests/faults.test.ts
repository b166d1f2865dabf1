import { setTimeout as sleep } from "node:timers/promises";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "./program.ts";

test(
  "main killed in the middle of a thousand writes loses nothing that was written",
  async ({ program }) => {
    for (let round = 0; round < 3; round++) {
      const page = await program.window(WindowType.LOGIN);
      let written = 0;
      page.on("console", (line) => {
        written = Number(/^written (\d+)/.exec(line.text())?.[1] ?? written);
      });
      const host = await program.shellOf(page);
      void host
        .evaluate((line, echo) => {
          const file = line.openStore("kill-test");
          // main answers after it has done what came before
          line.on("written", (count) => console.log(`written ${String(count)}`));
          for (let count = 1; count <= 1000; count++) {
            file.change([
              { kind: "set", path: ["count"], value: count },
              { kind: "set", path: ["again"], value: count },
            ]);
            line.post(echo, { event: "written", payload: count });
          }
        }, IpcChannel.SEND_TO_MYSEFT)
        .catch(() => {}); // it dies with main
      await expect.poll(() => written).toBeGreaterThan(0);
      await sleep(Math.random() * 100);
      await program.end("SIGKILL");
      const { count, again } = program.stored("kill-test");
      expect(again).toBe(count);
      expect(count).toBeGreaterThanOrEqual(written);
      await program.start();
    }
  },
  RESTARTS,
);

test(
  "a page whose process dies comes back in its place with what it was opened with",
  async ({ program }) => {
    const before = await program.window(WindowType.LOGIN);
    await (
      await program.shellOf(before)
    ).evaluate((line, key) => {
      line.openStore("config").change([{ kind: "set", path: [key], value: true }]);
    }, StoreKey.IS_CRASH_RELOAD_PAGE);
    const form = "iframe[src]"; // only what the window was opened with brings it up
    await before.waitForSelector(form);
    const width = await before.evaluate("innerWidth");
    const loads = () => program.log.split("DomReady login").length - 1;
    const loaded = loads();
    const session = await before.context().newCDPSession(before);
    void session.send("Page.crash").catch(() => {}); // nobody is left to answer
    await expect.poll(loads).toBe(loaded + 1);
    await program.connect();
    const login = await program.window(WindowType.LOGIN);
    await login.waitForSelector(form);
    expect(await login.evaluate("innerWidth")).toBe(width);
    // the host had it before him all the time: until it had drawn itself he saw that it comes
    const sign = await login.evaluate(() => {
      const undrawn = document.querySelector("#root")!.cloneNode() as HTMLElement;
      document.body.append(undrawn);
      const { content } = getComputedStyle(undrawn, "::after");
      undrawn.remove();
      return content;
    });
    expect(sign).not.toBe("none");
  },
  RESTARTS,
);

test("a page of the service whose process dies inside a window comes back", async ({ program }) => {
  const login = await program.window(WindowType.LOGIN);
  await login.frameLocator("iframe").getByLabel("账号").waitFor();
  const form = login.frames().find((frame) => frame !== login.mainFrame())!;
  const session = await login.context().newCDPSession(form);
  const crashed = login.waitForEvent("crash");
  void session.send("Page.crash").catch(() => {});
  await crashed;
  const isBack = async () => {
    await program.connect();
    const page = await program.window(WindowType.LOGIN);
    return page.frameLocator("iframe").getByLabel("账号").isVisible();
  };
  await expect.poll(isBack).toBe(true);
});

test("a page that waits for the host keeps no other from answering and drawing", async ({
  program,
}) => {
  const login = await program.window(WindowType.LOGIN);
  const host = await program.shellOf(login);
  await host.evaluate((line, open) => line.post(open, { type: "about" }), IpcChannel.OPEN_WINDOW);
  await program.window(WindowType.ABOUT);
  let isWaiting = true;
  const choice = host
    .evaluate((line, channel) => line.callSync(channel, {}), IpcChannel.SELECT_LOCAL_DIRECTORY)
    .finally(() => {
      isWaiting = false;
    });
  const about = await program.window(WindowType.ABOUT);
  const other = await program.shellOf(about);
  await about.evaluate(`new Promise((resolve) => {
    let pictures = 0;
    const draw = () => ++pictures > 10 ? resolve() : requestAnimationFrame(draw);
    draw();
  })`);
  const bounds = await other.evaluate(
    (line, channel) => line.callSync(channel, { type: "login" }),
    IpcChannel.GET_WINDOW_BOUND,
  );
  expect(isWaiting).toBe(true);
  program.chooseFolder("/tmp");
  expect(bounds).toMatchObject({ width: expect.any(Number) as number });
  await expect(choice).resolves.toEqual(["/tmp"]);
});
