import { execFileSync } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import type { DetectFinding, DetectResult } from "#common/diagnosis/findings.ts";
import { DiagnosisTipType as Tip } from "#common/diagnosis/liveDiagnosisTypes.ts";
import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import { WindowType } from "#common/windows/windowType.ts";

import { type Program, test } from "../program.ts";
import { makeLive, signedIn, soon } from "../workbenchHost.ts";

process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";

/** Everything that a whole examination finds. */
async function examine(program: Program, page: Page): Promise<readonly DetectFinding[]> {
  const host = await program.shellOf(page);
  const answers = await host.evaluate(
    (line, type) =>
      new Promise<string[]>((resolve) => {
        const found: string[] = [];
        const end = line.on("media:event", (event) => {
          const { type: kind, info } = event as { type: number; info: { extInfo: string } };
          if (kind !== type) return;
          found.push(info.extInfo);
          if (!(JSON.parse(info.extInfo) as { isEnd: boolean }).isEnd) return;
          end();
          resolve(found);
        });
        line.post("media:operation", "diagnose", {});
      }),
    NativeCallbackType.BEFORE_LIVE_DETECT,
  );
  const results = answers.map((answer) => JSON.parse(answer) as DetectResult);
  expect(results.map(({ mainType }) => mainType)).toEqual([0, 2, 3, 4, 1]);
  return results.flatMap(({ tips }) => tips);
}

const found = async (program: Program, page: Page) =>
  (await examine(program, page)).map(({ tipType }) => Number(tipType)).toSorted((a, b) => a - b);

/** As if its cable were pulled: the device that it names is not there. */
const setCamera = (page: Page, device: string) =>
  page.evaluate((video_device_id) => {
    const { store } = globalThis as unknown as {
      store: { streaming: { getTopVisibleCamera(): { setSettings(json: string): void } } };
    };
    store.streaming.getTopVisibleCamera().setSettings(JSON.stringify({ video_device_id }));
  }, device);

const press = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).click(soon);

/** A notice is there for three seconds: on a busy machine a click from outside would come too late. */
const clickInNotice = (page: Page, text: string, button: string) =>
  page.evaluate(
    ([wanted, label]) =>
      new Promise<void>((resolve) => {
        const look = setInterval(() => {
          const notices = [...document.querySelectorAll("[role=alert]")];
          const notice = notices.find(({ textContent }) => textContent.includes(wanted!));
          const buttons = [...(notice?.querySelectorAll("button") ?? [])];
          const wantedButton = buttons.find(({ textContent }) => textContent === label);
          if (!wantedButton) return;
          clearInterval(look);
          wantedButton.click();
          resolve();
        }, 50);
      }),
    [text, button],
  );

/** The machine has a fifth of its time for the program's pages. Returns what ends it. */
function fillProcessor(program: Program): () => void {
  const listed = execFileSync("ps", ["-eo", "pid=,ppid=,args="], { encoding: "utf8" });
  const all = listed.split("\n").map((line) => {
    const [pid = "", parent = "", ...command] = line.trim().split(/\s+/);
    return { pid: Number(pid), parent: Number(parent), command: command.join(" ") };
  });
  const family = new Set([program.process?.pid]);
  for (let size = 0; size !== family.size;) {
    size = family.size;
    for (const { pid, parent } of all) if (family.has(parent)) family.add(pid);
  }
  const pages = all.filter(
    ({ pid, command }) => family.has(pid) && command.includes("--type=renderer"),
  );
  expect(pages.length).toBeGreaterThan(1);
  const tell = (signal: NodeJS.Signals) => {
    for (const { pid } of pages) process.kill(pid, signal);
  };
  const turns = setInterval(() => {
    tell("SIGSTOP");
    setTimeout(tell, 320, "SIGCONT");
  }, 400);
  return () => {
    clearInterval(turns);
    setTimeout(tell, 400, "SIGCONT");
  };
}

/** Of what the service receives. */
async function picturesASecond(program: Program): Promise<number> {
  const pictures = async () => (await program.service("state")).pushes[0]?.pictures ?? 0;
  const [begun, before] = [performance.now(), await pictures()];
  await sleep(4000);
  return ((await pictures()) - before) / ((performance.now() - begun) / 1000);
}

const lowerFrameRate = {
  enable: true,
  level: 1,
  tooltip: "已为您降低直播帧率",
  duration: 5,
  perf: { minFpsFor720p: 15, minFpsFor1080p: 15 },
};

test("an examination finds exactly what is wrong, and nothing once it is mended", async ({
  program,
}) => {
  const performance = { performanceControlSetting: { lowerFrameRate } };
  await program.service("publish", { name: "performance", content: performance });
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await expect.poll(() => found(program, page), soon).toEqual([]);

  await setCamera(page, "gone");
  await press(page, "麦克风 静音");
  await program.service("setIngest", { mood: "slow" });
  await expect
    .poll(() => found(program, page), soon)
    .toEqual([Tip.CAPTURE_BLACK, Tip.AUDIO_NO_SOUND, Tip.NETWORK_LOWSPEED]);
  const release = fillProcessor(program);
  try {
    await expect.poll(() => found(program, page), soon).toContain(Tip.DEVICE_CPU_USE);
  } finally {
    release();
  }

  await setCamera(page, "");
  await press(page, "麦克风 取消静音");
  await program.service("setIngest", { mood: "open" });
  await expect.poll(() => found(program, page), soon).toEqual([]);
}, 600_000);

test("while live the host is told of his muted microphone, and one click opens it", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  await makeLive(page);
  await press(page, "立即开播");
  await page.getByText(/^直播中/).waitFor(soon);
  await press(page, "混音器");
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL, soon.timeout);
  await press(mixer, "麦克风 静音");
  await mixer.getByRole("button", { name: "麦克风 取消静音" }).waitFor(soon);
  await clickInNotice(page, "麦克风已静音", "一键优化");
  await mixer.getByRole("button", { name: "麦克风 静音", exact: true }).waitFor(soon);
  await mixer.close();
}, 600_000);

test("under load the stream becomes lighter", async ({ program }) => {
  const page = await program.window(WindowType.STREAMING);
  await expect.poll(() => picturesASecond(program), soon).toBeGreaterThan(20);
  const steps = () =>
    page.evaluate(() => {
      const { store } = globalThis as unknown as {
        store: { streaming: { performanceControlList: readonly { tooltip: string }[] } };
      };
      return store.streaming.performanceControlList.map(({ tooltip }) => tooltip);
    });
  const release = fillProcessor(program);
  try {
    await expect.poll(steps, { timeout: 180_000 }).toEqual([lowerFrameRate.tooltip]);
  } finally {
    release();
  }
  await expect.poll(() => picturesASecond(program), soon).toBeLessThan(17);
  await expect.poll(() => picturesASecond(program), soon).toBeGreaterThan(13);
}, 600_000);
