/*
 * Measures what a host's camera looks like in the preview while looks, makeup, beauty templates
 * and leg stretching are set in the source editor, and then how phones are connected as cameras.
 * The tests share one running program and depend on their order: the first signs in and adds a
 * camera, and the second goes on in the two windows this leaves behind. Each effect is judged by
 * numbers taken from the preview's pixels, polled until they pass a limit, because a change
 * reaches the picture some time after the click.
 */
import { join } from "node:path";

import type { Locator, Page } from "playwright-core";
import sharp from "sharp";
import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "../program.ts";
import { brings, killPage, mediaFolder, previewColours, signedIn, soon } from "../workbenchHost.ts";

// nobody has to stand before the machine that tests
process.env["WORKBENCH_STAND_IN_DEVICES"] = "1";
const media = mediaFolder();

/** The preview's pixels, small: the mean difference of red and blue, and how much two halves differ. */
async function coloursOf(workbench: Page): Promise<number> {
  // Each measurement overwrites the same file, so calls must follow one another and not run side
  // by side.
  const path = join(media, "preview.png");
  await workbench.locator("#previewContainer").screenshot({ path });
  // Without the alpha channel the raw data has three bytes a pixel, which the step of 3 and the
  // division below rely on: 32 × 32 pixels give 3072 bytes.
  const picture = sharp(path).removeAlpha().resize(32, 32, { fit: "cover" });
  const data = await picture.raw().toBuffer();
  let sum = 0;
  // Green is passed over. A grey pixel adds 0, while one of (200, 40, 40) adds 160.
  for (let i = 0; i < data.length; i += 3) sum += Math.abs((data[i] ?? 0) - (data[i + 2] ?? 0));
  return sum / (data.length / 3);
}

test("a host without a camera sees somebody, gives her a look from the service, and takes it off", async ({
  program,
}) => {
  const workbench = await signedIn(program);
  await workbench.getByRole("button", { name: "添加元素" }).click();
  const chooser = await program.window(WindowType.CREATE_SOURCE);
  await chooser.getByRole("button", { name: "摄像头", exact: true }).click(soon);
  const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
  // A black or grey preview stays near 0, so the measure for comparison is not taken before the
  // camera's picture is there.
  await expect.poll(() => coloursOf(workbench), soon).toBeGreaterThan(15);
  // The later limits are shares of this value: if it is 40, the look has to bring more than 50,
  // and at strength 0 the picture must be back under 44.
  const plain = await coloursOf(workbench);

  await editor.getByRole("tab", { name: "滤镜设置" }).click(soon);
  await editor.getByRole("switch", { name: "开启滤镜" }).click();
  const look = editor.getByRole("button", { name: "活泼" });
  await look.waitFor(soon);
  // its table of colours is fetched first
  await look.getByRole("button", { name: "下载" }).waitFor({ ...soon, state: "detached" });
  await look.click();
  await expect.poll(() => coloursOf(workbench), soon).toBeGreaterThan(plain * 1.25);
  const set = async (name: string, strength: string) => {
    const field = editor.getByRole("textbox", { name });
    await field.fill(strength);
    await field.blur();
  };
  // The look stays chosen here; strength 0 alone has to give the plain picture back.
  await set("强度", "0");
  await expect.poll(() => coloursOf(workbench), soon).toBeLessThan(plain * 1.1);

  // makeup for the whole face brings colours of its own
  const whole = editor.getByRole("button", { name: "桂花" });
  // The button is missing from the list until its makeup has been fetched, so the tab is left and
  // entered anew at each try.
  await expect
    .poll(async () => {
      await editor.getByRole("tab", { name: "滤镜设置" }).click();
      await editor.getByRole("tab", { name: "美妆设置" }).click(); // shows what is fetched by now
      return whole.isVisible();
    }, soon)
    .toBe(true);
  // Unlike a click, check() leaves a switch alone that is on already.
  await editor.getByRole("switch", { name: "开启美妆" }).check();
  await whole.click();
  await set("滤镜", "1");
  await expect.poll(() => coloursOf(workbench), soon).toBeGreaterThan(plain * 1.2);
  await set("滤镜", "0");
  await expect.poll(() => coloursOf(workbench), soon).toBeLessThan(plain * 1.1);
});

test("a template keeps a look; legs are stretched between lines, and so is the picture on air", async ({
  program,
}) => {
  const workbench = await program.window(WindowType.STREAMING);
  const editor = await program.window(WindowType.SOURCE_EDIT);
  // Playwright also accepts a part of a name unless told to be exact.
  const press = (name: string) => editor.getByRole("button", { name, exact: true }).click(soon);
  await editor.getByRole("tab", { name: "基础设置" }).click();
  await editor.getByLabel("设备").first().click();
  await editor.getByRole("option", { name: "Stand-in figure" }).click();
  await editor.getByRole("tab", { name: "滤镜设置" }).click();
  await editor.getByRole("switch", { name: "开启滤镜" }).click();

  await editor.getByRole("tab", { name: "美颜设置" }).click();
  await editor.getByRole("switch", { name: "开启美颜" }).click(soon);
  await press("存为模版");
  await editor.getByRole("textbox", { name: "命名自定义模板" }).fill("晚场");
  // The press is handed over as a function, so that brings decides when it happens relative to its
  // wait for the message.
  await brings(editor, () => press("创建"), "创建模版成功");
  await press("美白");
  const strength = editor.getByRole("textbox", { name: "强度" });
  await strength.fill("0.9");
  await strength.blur();
  await editor.getByRole("tab", { name: "美体设置" }).click();
  await editor.getByText("当前模板参数更新").waitFor(soon);
  await brings(editor, () => press("保存"), "保存成功");

  /** At the foot of the picture: the floor is warmer than what stands on it. */
  const warmth = async () => {
    // The colour is read at 97% of the height. If none comes back the result is 0, which would
    // pass as "less than 25"; the wait for more than 35 that comes first shows that there is a
    // picture.
    const [[red, , blue] = [0, 0, 0]] = await previewColours(workbench, [0.97]);
    return red - blue;
  };
  // The limits 35 and 25 lie apart, so that small changes of colour do not count as a stretch. A
  // floor of (120, 100, 80) gives 40.
  await expect.poll(warmth, soon).toBeGreaterThan(35);
  await editor.getByRole("switch", { name: "开启美体" }).click();
  await press("长腿");
  await press("分段拉腿");
  await press("去设置");
  await editor.getByText("红色区域为拉伸区域").waitFor(soon);
  // End moves the slider to its greatest value, which makes the change at the foot of the picture
  // as large as it can be.
  await editor.getByRole("slider").press("End");
  await press("保存");
  await expect.poll(warmth, soon).toBeLessThan(25);

  // while he draws the lines anew viewers see the legs as they are, and no longer
  await press("重新设置");
  await expect.poll(warmth, soon).toBeGreaterThan(35);
  // The page goes away in the middle of the new setting, without a save; the stretch that was
  // saved before has to come back by itself.
  await killPage(program, editor);
  await expect.poll(warmth, soon).toBeLessThan(25);
  await program.connect();
});

const connect = (phone: Locator) => phone.getByRole("button", { name: "连接" }).click(soon);

test("phones tell how their connection stands, and why it fails", async ({ program }) => {
  const workbench = await program.window(WindowType.STREAMING);
  // Remembered so that the new editor can be told from source editors that are still in the list.
  const before = program.pages;
  await workbench.getByRole("button", { name: "添加元素" }).click(soon);
  const chooser = await program.window(WindowType.CREATE_SOURCE);
  await chooser.getByRole("button", { name: "手机摄像头" }).click(soon);
  const editorOf = () =>
    program.pages.find((page) => page.url().includes("source-edit") && !before.includes(page));
  await expect.poll(() => editorOf(), soon).toBeDefined();
  const editor = editorOf()!;
  const phone = (name: string) => editor.getByRole("listitem").filter({ hasText: name });
  const working = phone("Stand-in phone");
  await working.getByText("未连接").waitFor(soon);

  // Three phones stand for three outcomes: one connects, one fails at its cable, and one lacks
  // software on the computer.
  await brings(editor, () => connect(working), "连接中...");
  await working.getByText("已连接").waitFor(soon);
  await brings(editor, () => connect(phone("broken cable")), "连接失败，请重新插拔数据线");
  // The attempt with the other phone has ended the connection of the first one, although that
  // attempt failed.
  await working.getByText("未连接").waitFor(soon);
  await brings(editor, () => connect(phone("somebody else")), "请先在电脑上安装iTunes软件");

  await connect(working);
  await working.getByRole("button", { name: "断开连接" }).click(soon);
  await working.getByText("未连接").waitFor(soon);
  await editor.close();
});
