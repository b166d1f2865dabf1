import type { Page } from "playwright-core";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, soon, test } from "./program.ts";
import { drag, press } from "./screenMouse.ts";

/** What the window is answered when it asks the host in the workbench. */
async function ask(program: Program, asker: Page, content: string) {
  const host = await program.shellOf(asker);
  const { SHOW_CONFIRM, HIDE_CONFIRM, MESSAGE_FROM_OTHER_WINDOW } = IpcChannel;
  return host.evaluate(
    (line, { question, answer, envelope, confirmData }) =>
      new Promise<unknown>((resolve) => {
        line.on(envelope, (message) => {
          const { event, payload } = message as { event?: string; payload?: unknown };
          if (event === answer) resolve(payload);
        });
        line.post(question, { confirmData });
      }),
    {
      question: SHOW_CONFIRM,
      answer: HIDE_CONFIRM,
      envelope: MESSAGE_FROM_OTHER_WINDOW,
      confirmData: { content, showCancel: true, timestamp: content.length },
    },
  );
}

test(
  "two windows ask the host at once: he reads one after the other, and each gets its own answer",
  { timeout: 300_000 },
  async ({ program }) => {
    await program.signIn();
    const workbench = await program.window(WindowType.STREAMING);
    await workbench.getByRole("button", { name: "直播设置" }).click();
    const settings = await program.window(WindowType.GLOBAL_STREAM_SETTING);
    await workbench.getByRole("button", { name: "混音器" }).click();
    const mixer = await program.window(WindowType.VOLCONTROL_DETAIL);

    const answers = Promise.all([
      ask(program, settings, "要保存吗？"),
      ask(program, mixer, "要关掉麦克风吗？"),
    ]);
    const presses: Record<string, string> = { "要保存吗？": "确定", "要关掉麦克风吗？": "取消" };
    const dialog = workbench.getByRole("dialog");
    for (const turn of [1, 2]) {
      await dialog.getByText("吗？").waitFor();
      const texts = await dialog.getByText("吗？").allTextContents();
      expect(texts, `dialog ${turn}`).toHaveLength(1);
      await dialog.getByRole("button", { name: presses[texts[0] ?? ""] ?? "" }).click();
      await workbench.getByText(texts[0] ?? "").waitFor({ state: "detached" });
    }
    expect(await answers).toEqual([
      { confirm: "confirm", timestamp: 5 },
      { confirm: "cancel", timestamp: 8 },
    ]);

    // the next dialog is pressed with the screen's mouse: nothing may stand over it
    for (const window of [settings, mixer]) {
      await press(program, window.getByRole("button", { name: "关闭" }).first());
      await expect.poll(() => window.isClosed()).toBe(true);
    }
  },
);

test("a double click answers one dialog, a key or a click the next", async ({ program }) => {
  const workbench = await program.window(WindowType.STREAMING);
  const host = await program.shellOf(workbench);
  for (const content of ["one", "two", "three", "four"])
    await host.evaluate(({ post }, [channel, confirmData]) => post(channel, { confirmData }), [
      IpcChannel.SHOW_CONFIRM,
      { content },
    ] as const);
  const dialog = workbench.getByRole("dialog");
  const answer = (content: string) =>
    dialog.filter({ hasText: content }).getByRole("button", { name: "确定" });
  await press(program, answer("one"), 2);
  await answer("two").press("Enter", soon);
  await answer("three").click(soon);
  await answer("four").click(soon);
  await expect.poll(() => dialog.count(), soon).toBe(0);
});

const middle = (page: Page) =>
  page.evaluate<[number, number]>("[screenX + innerWidth / 2, screenY + innerHeight / 2]");

test("a check that only the host can pass lies before the tool window that stood there", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  await press(program, workbench.getByRole("button", { name: "混音器" }));
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL);
  const [from, to] = [await middle(mixer), await middle(workbench)];
  const way = [to[0] - from[0], to[1] - from[1]] as const;
  await drag(program, mixer.locator("[data-drag]"), way, () =>
    expect.poll(() => middle(mixer), soon).toEqual(to),
  );
  const call = "getCommonTemplateListReq"; // none that the workbench makes by itself
  await program.service("addFault", { call, answer: "VERIFICATION" });
  await press(program, workbench.getByRole("button", { name: "场景同步" }));
  const check = workbench.frameLocator(".J_MIDDLEWARE_FRAME_WIDGET iframe");
  await press(program, check.getByRole("button", { name: "我是本人" }));
  await press(program, workbench.locator(".mantine-Modal-close")); // what he had asked for
  await press(program, mixer.getByRole("button", { name: "关闭" }).first());
  await expect.poll(() => mixer.isClosed()).toBe(true);
});
