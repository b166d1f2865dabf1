/*
 * Tests how the program starts, gets on with a second start of itself, and ends, using its real
 * windows and processes. Pages are reached through Playwright, while two dialogs are found by
 * their titles with xdotool on the program's own display. Much of this takes effect at no fixed
 * moment, so actions such as minimising, clicking and killing are themselves polled, which means
 * that they are repeated until their effect is seen.
 */
import { execFile } from "node:child_process";
import { once } from "node:events";
import { promisify } from "node:util";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { findCommands, tell } from "#platform/system/leftovers.ts";

import { soon, test, write } from "./program.ts";

test("a second start ends by itself and brings the program's window up", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  const host = await program.shellOf(page);
  const session = await page.context().newCDPSession(page);
  // Asks Chromium over the DevTools protocol, so the answer does not rest on what the program
  // believes about its window.
  const state = async () => (await session.send("Browser.getWindowForTarget")).bounds.windowState;
  await expect.poll(state).toBe("normal");
  // a window that has not come up yet cannot be minimised
  const minimize = async () => {
    await host.evaluate(
      (line, channel) => line.post(channel, { type: "login" }),
      IpcChannel.MINIMIZE_CURRENT_WINDOW,
    );
    // This may still be the old state; the next round of the poll then posts the request again.
    return state();
  };
  await expect.poll(minimize, { interval: 1000 }).toBe("minimized");
  // The exit event carries code and signal: 0 and null mean that the second start ended by itself
  // and was not killed.
  expect(await once(program.launch(), "exit")).toEqual([0, null]);
  await expect.poll(state).toBe("normal");
  // The exit code is null as long as the process runs, so the first start has survived the second.
  expect(program.process?.exitCode).toBeNull();
});

test("who starts it again while it hangs is asked whether to end it", async ({ program }) => {
  await program.window(WindowType.LOGIN);
  const env = { ...process.env, DISPLAY: program.display };
  /** Until it is heard: a window that has just come up hears nothing yet. */
  const press = async (x: number, isHeard: () => boolean) => {
    const find = ["search", "--onlyvisible", "--name", "^程序没有响应$"];
    const click = ["mousemove", "--window", "%1", String(x), "100", "click", "1"];
    // xdotool fails while there is no such window. That is swallowed, since `isHeard` alone
    // decides whether to try again.
    const act = () => promisify(execFile)("xdotool", [...find, ...click], { env }).catch(() => {});
    await expect.poll(() => act().then(isHeard), { interval: 500 }).toBe(true);
  };
  const [no, yes] = [290, 430];
  const hanging = program.process!;
  // SIGSTOP freezes the process without ending it: it can answer nobody, yet its `signalCode`
  // stays null until something really kills it.
  hanging.kill("SIGSTOP");
  const second = program.launch();
  await press(no, () => second.exitCode === 0);
  // After a no, only the second start has ended; the hanging one is left as it was.
  expect(hanging.signalCode).toBeNull();

  // From here on the fixture's `process` is the new start, while `hanging` keeps the old one so
  // that its end can be seen.
  program.process = program.launch();
  await press(yes, () => hanging.signalCode === "SIGKILL");
  // Splitting gives one piece more than there are matches, so 3 means that the text has been
  // printed twice.
  await expect.poll(() => program.output.split("Sign in as").length).toBe(3);
  // until its Chromium has said where it is, the last one's address stands there
  const connects = () =>
    program.connect().then(
      () => true,
      () => false,
    );
  await expect.poll(connects, soon).toBe(true);
  await program.window(WindowType.LOGIN);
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
  // Further fields are allowed, and an empty list of cookies will do, but it must be a list.
  expect(found).toMatchObject({
    version: "7.21.2",
    windowType: "login",
    cookies: expect.any(Array) as unknown,
  });
  await program.window(WindowType.ABOUT);
});

test("a page of the service in a window of its own can be used", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  // Passed as text, this runs in the page, where `QxnClient` and `workbenchSettings` are globals.
  await page.evaluate(`QxnClient.invokeMethod("showDialog", JSON.stringify({
    url: workbenchSettings.pageAddress + "/app/mqv/live-feedback/index.html",
    innerInfo: { title: "意见反馈" },
  }))`);
  const window = await program.window(WindowType.IFRAME_MODAL);
  // The service's page sits in a frame inside the program's own page, so its controls must be
  // looked up through that frame.
  const service = window.frameLocator("iframe");
  await write(service.getByRole("textbox"), "很好");
  await service.getByRole("button", { name: "提交" }).click();
  await service.getByText("已收到").waitFor();
});

test("a page of the service that fills its window closes it when it asks to", async ({
  program,
}) => {
  const page = await program.window(WindowType.LOGIN);
  const pages = await page.evaluate<string>("workbenchSettings.pageAddress");
  const url = `${pages}/app/mqv/live-game/index.html`;
  const mountData = { url, transparent: true };
  await (
    await program.shellOf(page)
  ).evaluate((line, [channel, request]) => line.post(channel, request), [
    IpcChannel.OPEN_WINDOW,
    { type: WindowType.IFRAME_MODAL, mountData },
  ] as const);
  // Looks afresh each time for a page whose own address is `url`, because here the service's page
  // is the window's page and not a frame in it. The same search first awaits the opening, then the
  // closing.
  const opened = () => program.pages.find((each) => each.url() === url);
  await expect.poll(opened).toBeDefined();
  await opened()!.evaluate(() => postMessage({ type: "close-window" }, "*"));
  await expect.poll(opened).toBeUndefined();
});

test("when its browser dies again and again the program ends, and says so", async ({ program }) => {
  const profile = `--user-data-dir=${program.folders.profile}`;
  // Chromium starts its helper processes with a `--type=` switch; leaving those out keeps the
  // browser process of this profile.
  const browsers = () =>
    findCommands((command) => command.includes(profile) && !command.includes("--type="));
  const endBrowser = () => {
    for (const pid of browsers()) tell(pid, "SIGKILL");
    return program.process?.exitCode;
  };
  // Once a second, whatever browser has come up again is killed, until the program gives up with
  // code 0. Until then its exit code is null and the poll goes on.
  await expect.poll(endBrowser, { interval: 1000 }).toBe(0);
  const env = { ...process.env, DISPLAY: program.display };
  const search = ["search", "--onlyvisible", "--name", "^程序已退出$"];
  // xdotool fails if it finds no such window, so this call is itself the check that the notice is
  // there after the process has ended.
  await promisify(execFile)("xdotool", [...search, "windowclose"], { env });
});
