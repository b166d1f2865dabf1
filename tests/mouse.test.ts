import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { ProjectionKind, WindowType } from "#common/windowType.ts";
import { windowTable } from "#shell/windows/windowTable.ts";

import { test, write } from "./program.ts";
import { press } from "./screenMouse.ts";
import { makeLive, soon } from "./workbenchHost.ts";

/** They are no tools of the workbench, or need something to show. */
const OTHERS: readonly string[] = [
  WindowType.LOGIN,
  WindowType.LOGIN_REDIRECT,
  WindowType.STREAMING,
  WindowType.STREAMING_CONTAINER,
  WindowType.SHARED_PAGE_MODAL,
  // these go with the element that they show
  WindowType.SOURCE_EDIT,
  WindowType.FILTER_EDIT,
];
const DATA: Partial<Record<string, object>> = {
  [WindowType.PROJECTION_DISPLAY]: { type: ProjectionKind.SCENE },
  [WindowType.IFRAME_MODAL]: { url: settings.helpAddress },
};

test("the mouse reaches the buttons of every window", { timeout: 600_000 }, async ({ program }) => {
  const login = await program.window(WindowType.LOGIN);
  const { name, password } = program.account;
  const form = login.frameLocator("iframe");
  await write(form.getByLabel("账号"), name);
  await write(form.getByLabel("密码"), password);
  await press(program, form.getByRole("button", { name: "登录" }));
  const workbench = await program.window(WindowType.STREAMING, soon.timeout);
  await makeLive(workbench);
  await press(program, workbench.getByRole("button", { name: "添加元素" }));
  await program.window(WindowType.CREATE_SOURCE, soon.timeout);

  const host = await program.shellOf(workbench);
  const tools = Object.values(WindowType).filter(
    (each) => (windowTable[each] || each === WindowType.IFRAME_MODAL) && !OTHERS.includes(each),
  );
  for (const type of tools) {
    await host.evaluate(({ post }, [channel, request]) => post(channel, request), [
      IpcChannel.OPEN_WINDOW,
      { type, mountData: DATA[type] ?? {} },
    ] as const);
    const window = await program.window(type, soon.timeout);
    await press(program, window.getByRole("button", { name: /^(关闭|暂不更新)$/ }).first());
    await expect.poll(() => program.isOpen(type), { ...soon, message: type }).toBe(false);
  }
});

test("a double click gives one prize away", async ({ program }) => {
  const workbench = await program.window(WindowType.STREAMING);
  const { id: liveId } = (await program.service("state")).lives[0]!;
  for (const nick of ["阿月", "小满"])
    await program.service("comment", { liveId, nick, content: "我来了" });
  const moduleOf = (name: string) => workbench.frameLocator(`iframe[aria-label=${name}]`);
  const toolbox = moduleOf("live-bench-copy-toolbox");
  await press(program, toolbox.getByRole("button", { name: "抽奖" }));
  await press(program, toolbox.getByRole("button", { name: "开奖" }), 2);
  const winner = toolbox.locator("#lottery strong");
  await winner.waitFor(soon);
  const comments = moduleOf("zdv-live-comments");
  await comments.getByText(`恭喜 ${await winner.innerText()} 中奖！`).waitFor(soon);
  // what a second prize would have said stands there before this
  await program.service("comment", { liveId, nick: "小满", content: "真好" });
  await comments.getByText("真好").waitFor(soon);
  expect(await comments.getByText("中奖！").count()).toBe(1);
});
