import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { ProjectionKind, WindowType } from "#common/windowType.ts";
import { windowTable } from "#shell/windows/windowTable.ts";

import { test } from "./program.ts";
import { press } from "./screenMouse.ts";
import { makeLive, soon } from "./workbenchHost.ts";

/** They are no tools of the workbench, or need something to show. */
const OTHERS: readonly string[] = [
  WindowType.LOGIN,
  WindowType.LOGIN_REDIRECT,
  WindowType.STREAMING,
  WindowType.STREAMING_CONTAINER,
  WindowType.SHARED_PAGE_MODAL,
];
const DATA: Partial<Record<string, object>> = {
  [WindowType.PROJECTION_DISPLAY]: { type: ProjectionKind.SCENE },
  [WindowType.IFRAME_MODAL]: { url: settings.helpAddress },
};

test("the mouse reaches the buttons of every window", { timeout: 600_000 }, async ({ program }) => {
  const login = await program.window(WindowType.LOGIN);
  const { name, password } = program.account;
  const form = login.frameLocator("iframe");
  await form.getByLabel("账号").fill(name);
  await form.getByLabel("密码").fill(password);
  await press(program, form.getByRole("button", { name: "登录" }));
  const workbench = await program.window(WindowType.STREAMING, soon.timeout);
  await makeLive(workbench);
  await press(program, workbench.getByRole("button", { name: "添加元素" }));
  await program.window(WindowType.CREATE_SOURCE, soon.timeout);

  const host = await program.shellOf(workbench);
  const tools = [...Object.keys(windowTable), WindowType.IFRAME_MODAL] as WindowType[];
  for (const type of tools.filter((each) => !OTHERS.includes(each))) {
    await host.evaluate(({ post }, [channel, request]) => post(channel, request), [
      IpcChannel.OPEN_WINDOW,
      { type, mountData: DATA[type] ?? {} },
    ] as const);
    const window = await program.window(type, soon.timeout);
    await press(program, window.getByRole("button", { name: /^(关闭|暂不更新)$/ }).first());
    await expect.poll(() => program.isOpen(type), { ...soon, message: type }).toBe(false);
  }
});
