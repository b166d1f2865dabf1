import { expect } from "vitest";

import { WindowType } from "#common/windows/windowType.ts";

import { test } from "./program.ts";
import { makeLive, signedIn, soon } from "./workbenchHost.ts";

test(
  "comments that the host moves out leave the workbench, go on in their window and come back",
  { timeout: 300_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    const { lives } = await program.service("state");
    const liveId = lives[0]!.id;
    await program.service("comment", { liveId, nick: "小满", content: "这个多少钱？" });

    const docked = page.locator(
      "iframe[aria-label=zdv-live-comments], iframe[title=zdv-live-comments]",
    );
    await docked.contentFrame().getByText("这个多少钱？").waitFor(soon);
    await docked.contentFrame().getByRole("button", { name: "独立窗口" }).click();
    const window = await program.window(WindowType.COMMENT_PAGE);
    await expect.poll(() => page.getByText("互动消息").isVisible(), soon).toBe(false);

    const module = window.locator("iframe").contentFrame();
    await module.getByText("这个多少钱？").waitFor(soon);
    await module.getByRole("textbox").fill("三十元一只");
    await module.getByRole("button", { name: "发送" }).click();
    await module.getByText("三十元一只").waitFor(soon);

    await window.getByRole("button", { name: "关闭" }).click();
    await docked.contentFrame().getByText("三十元一只").waitFor(soon);
  },
);
