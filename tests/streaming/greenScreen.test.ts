import { readFileSync } from "node:fs";
import { join } from "node:path";

import { expect } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { RESTARTS, test } from "../program.ts";
import { signedIn, soon } from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";

test(
  "green-screen settings that the service recommends hold once the host agrees",
  { timeout: 2 * RESTARTS },
  async ({ program }) => {
    const workbench = await signedIn(program);
    await workbench.getByRole("button", { name: "添加元素" }).click();
    const chooser = await program.window(WindowType.CREATE_SOURCE);
    await chooser.getByRole("button", { name: "摄像头", exact: true }).click(soon);
    const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
    await editor.getByRole("tab", { name: "绿幕设置" }).click(soon);
    await editor.getByRole("switch", { name: "绿幕直播" }).click();
    await editor.getByText("相似度").waitFor(soon);

    const config = { GreenScreenType: "green", GreenScreenSimilarity: "0.123" };
    await program.service("recommendKeying", { account: program.account.name, config });
    const offer = workbench.getByRole("dialog").filter({ hasText: "绿幕参数配置" });
    await offer.getByRole("button", { name: "确定" }).click(soon);

    await expect.poll(() => editor.isClosed(), soon).toBe(true);
    const scenes = join(program.folders.userData, "scenes", "scenes.json");
    await expect.poll(() => readFileSync(scenes, "utf8"), soon).toMatch(/"similarity":\s*123\b/);
  },
);
