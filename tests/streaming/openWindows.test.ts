/*
 * Opens the filter, transform, effect and recorder windows beside the streaming page and checks
 * that they keep up with it through a change of scene, the death of the page and the deletion of
 * the camera. It is one long test, because each step needs the windows that the earlier ones left
 * open. When the page has died, the test takes fresh handles to all of them before it goes on.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "../program.ts";
import { brings, killPage, signedIn, soon } from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";

const QUESTION = "有人在吗";

async function choose(page: Page, element: string, ...entries: string[]): Promise<void> {
  // Opens the element's context menu. Each entry but the last is only hovered, to open its
  // submenu, and the last is clicked: "变换", "编辑变换" hovers the first and clicks the second.
  await page.locator(`[data-source="${element}"]`).click({ button: "right" });
  for (const name of entries.slice(0, -1)) await page.getByRole("menuitem", { name }).hover();
  await page.getByRole("menuitem", { name: entries.at(-1), exact: true }).click();
}

/** The page dies; the one that takes its place hears what is said before, and has found the programme again. */
async function losePage(program: Program, page: Page, say: () => Promise<void>): Promise<Page> {
  await killPage(program, page);
  // Said between the death of the old page and the check on the new one, so the message has to
  // outlive the gap.
  await say();
  const log = () => readFileSync(join(program.folders.logs, "renderer.log"), "utf8");
  // The log is read from disk because the connection to the new page is made only further down.
  await expect.poll(log, soon).toContain("scene cache true");
  await expect.poll(log, soon).toContain(QUESTION);
  await program.connect();
  const again = await program.window(WindowType.STREAMING, soon.timeout);
  // The page counts as back only when an element of the programme is shown again.
  await again.locator("[data-source]").first().waitFor(soon);
  return again;
}

test(
  "open windows go on with the programme, whatever becomes of it",
  { timeout: 600_000 },
  async ({ program }) => {
    let page = await signedIn(program);
    await page.getByRole("button", { name: "摄像头" }).click(soon);
    await page.locator('[data-source="摄像头"]').waitFor(soon);
    const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
    // Adding the camera opens its editor. Closing it leaves only the windows that are tested here.
    await editor.close();

    await choose(page, "摄像头", "滤镜");
    await program.window(WindowType.FILTER_EDIT, soon.timeout);
    await choose(page, "摄像头", "变换", "编辑变换");
    let transform = await program.window(WindowType.TRANSFORM_EDITOR, soon.timeout);
    await transform.getByRole("textbox", { name: "旋转" }).waitFor(soon);
    const tools = page.frameLocator("[aria-label=live-bench-copy-toolbox]");
    await tools.getByRole("button", { name: "特效道具" }).click(soon);
    let props = await program.window(WindowType.EFFECT_MATERIAL, soon.timeout);
    await props.getByRole("tab", { name: "派对" }).click(soon);
    // Reads the variable at each call and not once, so it follows the new handle that is put there
    // after the page has died.
    const worn = () => props.locator("[aria-pressed=true]").innerText();
    // The click may come before the prop can be worn, so the poll below repeats it each second
    // until the window shows the crown as chosen.
    const wear = async () => {
      await props.getByRole("button", { name: "皇冠" }).click();
      return worn();
    };
    await expect.poll(wear, { ...soon, interval: 1000 }).toBe("皇冠");

    // another scene with another camera
    await page.evaluate(`store.streaming.streamSdk.addSceneByName("第二个")`);
    // The added scene is also the current one, and nothing is selected in it. The transform window
    // has to ask for an element, and the prop of the first scene's camera must not show here.
    await transform.getByText("请选中一个元素").waitFor(soon);
    await expect.poll(worn, soon).toBe("无");
    await page.evaluate(`store.streaming.streamSdk.setCurrentSceneByIndex(0)`);
    // The crown belongs to the camera of the first scene and comes back with it.
    await expect.poll(worn, soon).toBe("皇冠");

    // nobody may end a recording unasked because a page has died
    const host = await program.shellOf(page);
    const open = IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE;
    await host.evaluate(({ post }, channel) => post(channel, {}), open);
    let recorder = await program.window(WindowType.LIVE_RECORDER, soon.timeout);
    await recorder.getByRole("button", { name: "开始录制" }).click(soon);
    await recorder.getByText(/录制中 \d/).waitFor(soon);

    // The message goes out through another window's shell, since the streaming page is dead by the
    // time it is sent.
    const shell = await program.shellOf(transform);
    const targetType = WindowType.STREAMING;
    const payload = { status: "info", content: QUESTION };
    const word = { targetType, event: IpcChannel.SHOW_TOAST, payload };
    const message = [IpcChannel.SEND_TO_WINDOW_BY_TYPE, word] as const;
    page = await losePage(program, page, () =>
      shell.evaluate(({ post }, given) => post(...given), message),
    );
    const filters = await program.window(WindowType.FILTER_EDIT);
    transform = await program.window(WindowType.TRANSFORM_EDITOR);
    props = await program.window(WindowType.EFFECT_MATERIAL);
    recorder = await program.window(WindowType.LIVE_RECORDER);
    await expect.poll(worn, soon).toBe("皇冠");
    // The recording still runs although the page was replaced.
    await recorder.getByText(/录制中 \d/).waitFor(soon);
    const close = recorder.getByRole("button", { name: "关闭" });
    // While it records, the window refuses to close and says why.
    await brings(recorder, () => close.click(), "录制中，请结束录制再关闭页面");
    await recorder.getByRole("button", { name: "结束录制" }).click(soon);
    await recorder.getByText("已保存到录制地址").waitFor(soon);

    await filters.getByText("美颜美型").click(soon);
    const beauty = filters.getByRole("switch", { name: "美颜" });
    await beauty.press("Space"); // its track lies over it
    // Asks the page's own store, so the switch counts only when the setting has reached the
    // camera's filter.
    const isOn = () =>
      page.evaluate(`store.streaming.getCurrentDefaultCamera().filters
      .find(({ name }) => name === "美颜美型").settings.isOpenSkinBeauty`);
    await expect.poll(isOn, soon).toBe(true);

    // Selects the camera, so that the Delete key below has something to act on.
    await page.locator('[data-source="摄像头"]').click();
    await transform.getByRole("textbox", { name: "旋转" }).waitFor(soon);
    await page.keyboard.press("Delete");
    await transform.getByText("请选中一个元素").waitFor(soon);
    // A filter window has no use without its source and closes. The transform and effect windows
    // stay open and show that there is nothing to work on.
    await expect.poll(() => filters.isClosed(), soon).toBe(true);
    await expect.poll(worn, soon).toBe("无");
  },
);
