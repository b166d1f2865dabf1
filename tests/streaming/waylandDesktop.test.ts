/*
 * Runs the program on a Wayland desktop made for the test, which shows one plain colour and keeps
 * a list of the questions put to the host. Screen sharing is judged from both sides: the preview
 * shows the colour or not, and the list tells how often and for what the host was asked. The last
 * test opens a foreign page in a window of the program and asks which devices it may use.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, soon, test } from "../program.ts";
import { openWaylandDesktop, type TestDesktop } from "../waylandDesktop.ts";
import { type Colour, previewColours, signedIn } from "../workbenchHost.ts";

const SCREEN: Colour = [32, 192, 64];
/** As long as two more tries of a capture that has failed. */
const TRIES = 5000;

let desktop: TestDesktop;
// every program of this file is started as such a session starts it
beforeAll(async () => {
  const [red, green, blue] = SCREEN;
  // Packs the three parts into one number, a byte each: 32, 192 and 64 become 0x20c040.
  desktop = await openWaylandDesktop((red << 16) + (green << 8) + blue);
  // Has to happen before a program is started, since a process takes its environment from its
  // parent at the start. The function returned below is run by vitest after the last test.
  Object.assign(process.env, desktop.environment);
  return () => desktop.stop();
});

const showsScreen = async (workbench: Page) => {
  // A preview without a colour counts as black, whose green is 192 away, so the answer is false
  // and not an error.
  const [seen = []] = await previewColours(workbench, [0.5]);
  return SCREEN.every((part, index) => Math.abs(part - (seen[index] ?? 0)) < 16);
};

/**
 * Needs a source whose sharing has ended, as the button it starts from says so.
 */
async function chooseAnew(program: Program, workbench: Page): Promise<void> {
  await workbench.getByRole("button", { name: "未共享，点击重新选择", exact: true }).click();
  const editor = await program.window(WindowType.SOURCE_EDIT);
  await editor.getByRole("button", { name: "显示器", exact: true }).click();
  await editor.getByRole("option", { name: "选择屏幕…" }).click();
}

test(
  "on a Wayland desktop the host is asked once for the screen that he shares, and again only when he wishes",
  { timeout: RESTARTS },
  async ({ program }) => {
    // The desktop goes on filling this same array, so it is emptied with splice and not replaced.
    // Where a check reads it without splice, the entries turn up again in the next one.
    const { questions } = desktop;
    let workbench = await signedIn(program);
    expect(desktop.windowsOverWayland).toBe(0); // there no program places its own windows
    await workbench.getByRole("button", { name: "桌面共享" }).click();
    await expect.poll(() => showsScreen(workbench)).toBe(true);
    expect(questions).toEqual([{ wants: "screen", isNew: true }]);

    // The restarted program must show the screen with no one choosing: the second entry, with
    // isNew false, is the earlier choice taken up again.
    await program.end();
    await program.start();
    workbench = await program.window(WindowType.STREAMING);
    await expect.poll(() => showsScreen(workbench), soon).toBe(true);
    expect(questions.splice(0)).toEqual([
      { wants: "screen", isNew: true },
      { wants: "screen", isNew: false },
    ]);

    desktop.stopSharing();
    const notShared = workbench.getByText("共享已取消或停止，请在元素设置中重新选择");
    await notShared.waitFor();
    expect(await showsScreen(workbench)).toBe(false);
    // Time for a capture to try again on its own; the empty list then shows that the host was left
    // in peace.
    await workbench.waitForTimeout(TRIES);
    expect(questions).toEqual([]);

    await chooseAnew(program, workbench);
    await expect.poll(() => showsScreen(workbench)).toBe(true);
    await notShared.waitFor({ state: "hidden" });
    expect(questions.splice(0)).toEqual([{ wants: "screen", isNew: true }]);

    desktop.answer = "refuses";
    await workbench.getByRole("button", { name: "添加元素" }).click();
    const kinds = await program.window(WindowType.CREATE_SOURCE);
    await kinds.getByRole("button", { name: "窗口共享", exact: true }).click();
    await notShared.waitFor();
    await workbench.waitForTimeout(TRIES);
    // After a refusal too there is one question and no second, however long the capture stays
    // without a picture.
    expect(questions).toEqual([{ wants: "window", isNew: true }]);
  },
);

test("the browser gives a foreign page no camera there, though it asks the host about nothing", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  const host = await program.shellOf(workbench);
  const url = `http://127.0.0.1:${program.servicePort}/foreign`;
  // Sent over the workbench's own channel to the main process, as a request to open a window.
  await host.evaluate(
    ({ post }, [channel, type, address]) =>
      post(channel, { type, mountData: { url: address, transparent: true } }),
    [IpcChannel.OPEN_WINDOW, WindowType.IFRAME_MODAL, url] as const,
  );
  const found = () => program.pages.find((each) => each.url() === url);
  await expect.poll(found, soon).toBeDefined();
  const devices = ["camera", "microphone", "display-capture"];
  expect(
    await found()!.evaluate((wanted) => {
      // Chromium's own interface, which TypeScript's types for the document lack.
      const { featurePolicy } = document as Document & {
        featurePolicy: { allowsFeature(name: string): boolean };
      };
      // Keeps the names that are allowed, so the empty list expected below means that all three
      // are denied.
      return wanted.filter((name) => featurePolicy.allowsFeature(name));
    }, devices),
  ).toEqual([]);
});
