/*
 * Drives the running program through Playwright and checks the window with the room's figures and
 * the assistant's window. A test acts on the workbench page or has the service push a message,
 * then waits until a window shows the result. The tests build on one another: the first signs in
 * and the later ones do not, and the last expects the live that the third has left on the air. So
 * they have to run in this order.
 */
import { join } from "node:path";

import type { FrameLocator, Page } from "playwright-core";
import { expect } from "vitest";

import { PushMessageType } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";

import { endLive } from "../callingHosts.ts";
import { type Program, test } from "../program.ts";
import {
  clickInNotice,
  drawPicture,
  dropFiles,
  goOnAir,
  makeLive,
  mediaFolder,
  signedIn,
  soon,
} from "../workbenchHost.ts";

// Set while the module loads, before a test body runs, because Chromium reads its switches only
// when it starts. With this one it offers a made-up camera, so no real device is needed.
process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";

const media = mediaFolder();

interface Workbench {
  store: {
    streaming: {
      streamSdk: {
        roomStatus: { rendertotalFrames: number };
      };
      getTopVisibleCamera(): {
        setSettings(json: string): void;
        filters: { type: string; settings: { blurAlpha?: number } }[];
      };
    };
  };
}

/** Without its device it is as if the cable were pulled. */
const setCamera = (page: Page, video_device_id: string) =>
  page.evaluate((settings) => {
    const { store } = globalThis as unknown as Workbench;
    store.streaming.getTopVisibleCamera().setSettings(settings);
  }, JSON.stringify({ video_device_id }));

const openStatus = async (program: Program, page: Page, button: string | RegExp) => {
  await page.getByRole("button", { name: button }).click(soon);
  return program.window(WindowType.ROOM_STATUS_DETAIL, soon.timeout);
};

test("the window shows the engine's figures, and one click finds the missing camera", async ({
  program,
}) => {
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  const status = await openStatus(program, page, /^房间号/);
  // Each div around the label matches, up to the outermost one. The last in document order is the
  // innermost, so the text that is compared holds little beyond this one figure.
  const shown = status.locator("div", { has: status.getByText("渲染延迟错过的帧") }).last();
  const pictures = () =>
    page.evaluate(() => {
      const { store } = globalThis as unknown as Workbench;
      return store.streaming.streamSdk.roomStatus.rendertotalFrames;
    });
  // Both sides are read anew at each try, since the count of frames can move on between them. With
  // 1200 frames the text must contain "/ 1200 ("; the space and bracket keep 120 from matching
  // 1200.
  await expect
    .poll(async () => (await shown.textContent())?.includes(`/ ${await pictures()} (`), soon)
    .toBe(true);

  await setCamera(page, "gone");
  await status.getByRole("tab", { name: "播前检测" }).click(soon);
  await status.getByRole("button", { name: "开始检测" }).click();
  await status.getByRole("button", { name: "重新检测" }).waitFor(soon);
  const finding = status.getByRole("listitem").filter({ hasText: "摄像头画面全黑" });
  await finding.getByRole("button", { name: "查看详情" }).click(soon);
  const editor = await program.window(WindowType.SOURCE_EDIT, soon.timeout);
  await editor.close();
  // The camera is shared with the tests that follow, so the made-up device does not stay set.
  await setCamera(page, "");
}, 400_000);

test("a picture that is too large is told of at the assistant's entry, which takes it over", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  const poster = join(media, "poster.png");
  await drawPicture(poster, [200, 120, 40], 5000, 5000);
  await dropFiles(page, [poster]);
  await page.getByText("poster.png").first().waitFor(soon);
  await clickInNotice(page, "“poster.png”的分辨率过高", "一键优化");
  const assistant = await program.window(WindowType.AI_COPILOT, soon.timeout);
  const chat = assistant.frameLocator("iframe");
  await chat.getByText("“poster.png”的分辨率过高").waitFor(soon);
  await assistant.getByRole("button", { name: "关闭" }).first().click();
  await expect.poll(() => program.isOpen(WindowType.AI_COPILOT), soon).toBe(false);
}, 400_000);

test("what went wrong while live is there again when the window is opened again", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  await makeLive(page);
  await goOnAir(page);
  await page.getByText(/^直播中/).waitFor(soon);
  const tell = async (title: string) => {
    // The live is looked up at each call, so the same helper reaches the new live after the first
    // one has ended.
    const [live] = (await program.service("state")).lives;
    return program.service("push", {
      liveId: live!.id,
      message: {
        msgHeader: { subType: PushMessageType.LOW_QUALITY_NOTICE_V2 },
        msgData: { messageItemList: [{ title, desc: "观众看到的画面发灰", tips: "画质" }] },
      },
    });
  };
  const status = await program.window(WindowType.ROOM_STATUS_DETAIL, soon.timeout);
  await status.getByRole("tab", { name: "异常提醒" }).click(soon);
  await tell("画面偏暗");
  await status.getByText("画面偏暗").waitFor(soon);
  // on a busy machine a page that takes too long for its end is killed
  await status.evaluate(() =>
    addEventListener("pagehide", (event) => event.stopImmediatePropagation(), true),
  );
  await status.getByRole("button", { name: "关闭" }).click();
  await expect.poll(() => program.isOpen(WindowType.ROOM_STATUS_DETAIL), soon).toBe(false);

  // Sent while the window is closed, so it can show up later only if something outside that window
  // has kept it.
  await tell("画面模糊");
  const again = await openStatus(program, page, /^房间号/);
  await again.getByRole("tab", { name: /异常提醒\s*\d/ }).click(soon);
  await again.getByText("画面模糊").waitFor(soon);
  await again.getByText("画面偏暗").waitFor(soon);

  await endLive({ page });
  const ending = page.frameLocator("[aria-label=zdv-ending]");
  await ending.getByRole("button", { name: "返回" }).click(soon);
  await makeLive(page);
  await goOnAir(page);
  await tell("画面过亮");
  // This window has stayed open across the change of lives, so it must drop the old notices by
  // itself. The count below does not wait; it is read only after the new notice has arrived.
  await again.getByRole("tab", { name: "异常提醒" }).click(soon);
  await again.getByText("画面过亮").waitFor(soon);
  expect(await again.getByText("画面偏暗").count()).toBe(0); // that was the live before
}, 400_000);

/** What the assistant's page says to the window around it, and the answer. */
const askProgram = (chat: FrameLocator, functionName: string) =>
  chat.locator("body").evaluate(
    (_, name) =>
      new Promise<object>((resolve) => {
        // Listening starts before the request goes out, so the answer cannot be missed. The number
        // -1 picks it out from other messages; as each call uses the same number, calls must not
        // overlap. A listener left from an earlier call hears later answers too, but its promise
        // is already settled.
        addEventListener("message", ({ data }: MessageEvent<{ type: string; number: number }>) => {
          if (data.type === "answer" && data.number === -1) resolve(data);
        });
        const args = [{ functionName: name, params: [] }];
        const request = { type: "request", number: -1, name: "call-napi-function", args };
        parent.postMessage(request, "*");
      }),
    functionName,
  );

test("the assistant examines the live, sees the camera and changes its look, and may do no more", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  await page.getByRole("button", { name: "AI助手" }).click(soon);
  const window = await program.window(WindowType.AI_COPILOT, soon.timeout);
  const chat = window.frameLocator("iframe");
  const press = (name: string) => chat.getByRole("button", { name }).click(soon);

  await press("检测直播间");
  await chat.getByText(/^检测完了/).waitFor(soon);

  await press("看看画面");
  const picture = chat.getByRole("img", { name: "摄像头画面" });
  // naturalWidth is 0 until an image has loaded, so this waits for a real picture and not just for
  // the element.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth), soon)
    .toBeGreaterThan(100);

  await press("磨皮强一点");
  const smoothing = () =>
    page.evaluate(() => {
      const { store } = globalThis as unknown as Workbench;
      const { filters } = store.streaming.getTopVisibleCamera();
      return filters.find(({ type }) => type.includes("beauty"))?.settings.blurAlpha;
    });
  await expect.poll(smoothing, soon).toBe(0.2);

  expect(await askProgram(chat, "AiCopilotGetSettings")).toMatchObject({ value: { ret: true } });
  // A refusal comes back as an answer with a failure, not as silence. The wait below shows that
  // the live goes on.
  expect(await askProgram(chat, "StopStream")).toHaveProperty("failure");
  await page.getByText(/^直播中/).waitFor(soon);
}, 400_000);
