/*
 * Checks that the program finds what is wrong with a stream and helps against it: before going
 * live, while live, and under load. Faults are made from outside, through the service, the
 * camera's settings, busy processors and paused page processes, and the findings are read in the
 * status window. The tests build on each other: the second sets 1080 and goes on air, and the
 * third watches that very stream become lighter.
 */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { availableParallelism } from "node:os";
import { promisify } from "node:util";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import { Resolution } from "#common/streamSettings.ts";
import { WindowType } from "#common/windowType.ts";
import { tell } from "#platform/system/leftovers.ts";
import { ownProcessors } from "#platform/system/load.ts";
import { familyOf, listProcesses } from "#platform/system/processes.ts";

import { type Program, test } from "../program.ts";
import { clickInNotice, goOnAir, makeLive, signedIn, soon } from "../workbenchHost.ts";

process.env["WORKBENCH_BROWSER_SWITCHES"] = "--use-fake-device-for-media-stream";

/**
 * The part of a filter that the tests use; it lives in the page and is reached only inside
 * evaluate.
 */
interface Filter {
  readonly type: string;
  readonly settings: Readonly<Record<string, unknown>>;
  SetSettings(json: string): void;
}

interface Workbench {
  store: {
    streaming: {
      getTopVisibleCamera(): { setSettings(json: string): void; filters: readonly Filter[] };
      updateGlobalSetting(change: { resolutionType: number }): void;
    };
  };
}

/** As if its cable were pulled: the device that it names is not there. */
const setCamera = (page: Page, device: string) =>
  page.evaluate((video_device_id) => {
    const { store } = globalThis as unknown as Workbench;
    // An id that no device has turns the picture black; the first test ends by setting an empty
    // one, after which nothing is found wrong.
    store.streaming.getTopVisibleCamera().setSettings(JSON.stringify({ video_device_id }));
  }, device);

const press = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).click(soon);

let fillers: readonly ChildProcess[] = [];

/** Another program takes what the processors have left; it gives way to the other tests. */
function fillProcessors(): void {
  // The lowest priority leaves other work its share, and after 200 seconds each loop ends even if
  // nobody stops it.
  const args = ["-n", "19", "timeout", "200", "sh", "-c", "while :; do :; done"];
  fillers = Array.from({ length: availableParallelism() }, () => spawn("nice", args));
}

function freeProcessors(): void {
  // Here nice has become timeout, which passes the signal on to the shell, so the loops end too.
  for (const filler of fillers) filler.kill();
  fillers = [];
}

const FULL = "CPU占用过高";
/**
 * Findings that tell of the machine itself, which other tests running beside this one can also
 * cause.
 */
const OF_MACHINE = new Set([FULL, "电脑性能不足"]);

/**
 * Milliseconds that the processors have been idle, added up. Only the difference between two
 * readings says anything.
 */
const idleTime = () => ownProcessors().reduce((sum, { times }) => sum + times.idle, 0);

/** What the host reads after one click. */
async function examine(status: Page): Promise<string[]> {
  const [begun, idle] = [performance.now(), idleTime()];
  await status.getByRole("button", { name: /^(开始|重新)检测$/ }).click(soon);
  // The button for stopping has to be seen first: the one for checking again may still be there
  // from the last run and would end the wait at once.
  await status.getByRole("button", { name: "停止检测" }).waitFor(soon);
  await status.getByRole("button", { name: "重新检测" }).waitFor(soon);
  const found = await status.locator("li strong").allTextContents();
  // The idle share of the time: 8000 ms idle in 10 s on 4 processors are 0.2. Below 0.1 without
  // fillers of our own, findings about the machine are left out; with fillers they are expected
  // and kept.
  const free = (idleTime() - idle) / (performance.now() - begun) / ownProcessors().length;
  // other tests may fill the processors, too
  return fillers.length === 0 && free < 0.1
    ? found.filter((title) => !OF_MACHINE.has(title))
    : found;
}

test("one click finds exactly what is wrong, each with its fix, and nothing once it is mended", async ({
  program,
}) => {
  // The steps are declared further down, but this body runs once the whole module has been loaded.
  // They are published before the host signs in.
  await program.service("publish", { name: "performance", content: { performanceControlSetting } });
  await program.service("setPermission", { name: "openPerformanceDetect", on: true });
  const page = await signedIn(program);
  await page.getByRole("button", { name: "摄像头" }).click(soon);
  await press(page, "播前检测");
  const status = await program.window(WindowType.ROOM_STATUS_DETAIL, soon.timeout);
  // Each try is a whole examination. The comparison is exact, so a finding too many fails as
  // surely as one too few.
  await expect.poll(() => examine(status), soon).toEqual([]);

  await setCamera(page, "gone");
  await press(page, "麦克风 静音");
  await program.service("setIngest", { mood: "slow" });
  fillProcessors();
  try {
    // In the order in which the window lists them; later expectations cut from this list.
    const troubles = [FULL, "没有声音", "上行带宽不足", "摄像头画面全黑"];
    await expect.poll(() => examine(status), soon).toEqual(troubles);
    // Limited to entries with a title, so that only buttons belonging to a finding are compared.
    const fixes = status.locator("li", { has: status.locator("strong") }).getByRole("button");
    expect(await fixes.allTextContents()).toEqual(["查看详情", "一键优化", "查看详情", "查看详情"]);

    await press(page, "混音器");
    const mixer = await program.window(WindowType.VOLCONTROL_DETAIL, soon.timeout);
    // The button names what a click would do: "取消静音" means that the microphone is muted now, "静音"
    // that it is open.
    await mixer.getByRole("button", { name: "麦克风 取消静音" }).waitFor(soon);
    await press(status, "一键优化");
    await mixer.getByRole("button", { name: "麦克风 静音", exact: true }).waitFor(soon);
    await mixer.close();
    await expect.poll(() => examine(status), soon).toEqual([FULL, ...troubles.slice(2)]);
  } finally {
    // Also when an expectation fails, or the loops would go on into the following tests.
    freeProcessors();
  }
  await expect.poll(() => examine(status), soon).toEqual(["上行带宽不足", "摄像头画面全黑"]);
  await program.service("setIngest", { mood: "open" });
  await expect.poll(() => examine(status), soon).toEqual(["摄像头画面全黑"]);
  await setCamera(page, "");
  await expect.poll(() => examine(status), soon).toEqual([]);
  await status.close();
}, 600_000);

test("while live the host is told of his muted microphone, and one click opens it", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  // Set before going live, so that the next test can see the width fall from 1080 to 720 and
  // return.
  await page.evaluate((resolutionType) => {
    const { store } = globalThis as unknown as Workbench;
    store.streaming.updateGlobalSetting({ resolutionType });
  }, Resolution.RESOLUTION_1080X1920);
  await makeLive(page);
  await goOnAir(page);
  await page.getByText(/^直播中/).waitFor(soon);
  await press(page, "混音器");
  const mixer = await program.window(WindowType.VOLCONTROL_DETAIL, soon.timeout);
  // Begun before the microphone is muted and awaited after it, so that the notice cannot come and
  // go unseen.
  const told = clickInNotice(page, "麦克风已静音", "一键优化");
  await press(mixer, "麦克风 静音");
  await told;
  await mixer.getByRole("button", { name: "麦克风 静音", exact: true }).waitFor(soon);
  await mixer.close();
}, 600_000);

/** The machine has a fifth of its time for the program's pages. Returns what ends it. */
async function slowPages(program: Program): Promise<() => void> {
  const family = familyOf(program.process!.pid!, await listProcesses());
  const pages = family.filter(({ command }) => command.includes("--type=renderer"));
  // If no page processes were found, nothing would be slowed and the test would fail much later,
  // far from the cause.
  expect(pages.length).toBeGreaterThan(1);
  const tellAll = (signal: NodeJS.Signals) => {
    for (const { pid } of pages) tell(pid, signal);
  };
  // Of each 400 ms the pages are stopped for 320 and run for 80, which is the fifth.
  const turns = setInterval(() => {
    tellAll("SIGSTOP");
    setTimeout(tellAll, 320, "SIGCONT");
  }, 400);
  return () => {
    clearInterval(turns);
    // The interval may just have stopped the pages. This last signal comes after any stop, so none
    // stays frozen.
    setTimeout(tellAll, 400, "SIGCONT");
  };
}

/** The steps that the service has set, the mildest first. */
const performanceControlSetting = {
  closeExternalApp: {
    enable: true,
    level: 1,
    tooltip: "请关闭不需要的程序",
    duration: 5,
    perf: { currentCpu: 101 },
  },
  lowerFrameRate: {
    enable: true,
    level: 2,
    tooltip: "已为您降低直播帧率",
    duration: 5,
    perf: { minFpsFor720p: 15, minFpsFor1080p: 15 },
  },
  lowerResolution_V1: { enable: true, level: 3, tooltip: "已为您切换至720P", duration: 5 },
  closeCurrentAppFeature: {
    enable: true,
    level: 4,
    tooltip: "建议关闭美妆和AI磨皮",
    duration: 5,
    perf: { fpsLimit: 9, closeMeizhuang: true, closeBlurAI: true },
  },
};

/** How the host's camera is beautified; with a change, how it is from then on. */
const beauty = (page: Page, change?: object) =>
  page.evaluate(
    (json) => {
      const { store } = globalThis as unknown as Workbench;
      const { filters } = store.streaming.getTopVisibleCamera();
      // Found by a part of its type; a camera without such a filter makes the call fail.
      const filter = filters.find(({ type }) => type.includes("beauty"))!;
      if (json) filter.SetSettings(json);
      const { MakeUpMaterialID, blurAlphaType } = filter.settings;
      return { MakeUpMaterialID, blurAlphaType };
    },
    change && JSON.stringify(change),
  );

/**
 * What ffprobe measures in a recording, reduced to the three numbers that the load test compares.
 */
interface Received {
  readonly width: number;
  /** Pictures a second. */
  readonly rate: number;
  /** The longest time between two, in seconds. */
  readonly pause: number;
}

/** The last seconds of what the service has received. */
async function received(program: Program): Promise<Received> {
  const { pushes } = await program.service("state");
  // Begins three segments before the end of the recording, so that old pictures from before a
  // change do not count.
  const input = ["-live_start_index", "-3", pushes[0]?.recording ?? ""];
  const wish = "-select_streams v -show_entries stream=width:packet=pts_time -of json".split(" ");
  const { stdout } = await promisify(execFile)(
    "ffprobe",
    ["-v", "error", "-read_intervals", "%+#40", ...wish, ...input],
    { timeout: 20_000 },
  );
  const { streams, packets } = JSON.parse(stdout) as {
    streams: { width: number }[];
    packets: { pts_time: string }[];
  };
  // Packets come in the order of decoding, which need not be that of showing; unsorted, the pauses
  // could be negative.
  const times = packets.map(({ pts_time }) => Number(pts_time)).toSorted((a, b) => a - b);
  const pauses = times.slice(1).map((time, index) => time - times[index]!);
  // From the first picture to the last: 40 packets at 15 a second have 39 pauses in 2.6 s, and 39
  // / 2.6 gives 15.
  const whole = times.at(-1) - times[0]!;
  return {
    width: streams[0]?.width ?? 0,
    rate: Math.round(pauses.length / whole),
    pause: Math.max(...pauses),
  };
}

test("under load the stream becomes lighter step by step, and the next one is whole again", async ({
  program,
}) => {
  const page = await program.window(WindowType.STREAMING);
  // Makeup and AI smoothing are turned on so that the last step has something to close.
  await beauty(page, { isOpenSkinBeauty: true, blurAlphaType: 2, MakeUpMaterialID: "1" });
  await page.getByRole("button", { name: /^房间号/ }).click(soon);
  const status = await program.window(WindowType.ROOM_STATUS_DETAIL, soon.timeout);
  await status.getByRole("tab", { name: "性能检测" }).click(soon);
  const shown = (text: string) => status.getByText(text).waitFor({ timeout: 180_000 });
  const release = await slowPages(program);
  try {
    // Waits for the messages in the order of their levels, from 1 to 4. Each has up to three
    // minutes, as a step follows only after the load has lasted.
    for (const { tooltip } of Object.values(performanceControlSetting)) await shown(tooltip);
  } finally {
    // Also when a message does not come, or the pages would be stopped again and again.
    release();
  }
  await shown("历史状态");
  await expect.poll(() => received(program), soon).toMatchObject({ width: 720, rate: 15 });
  // At 15 pictures a second the usual pause is 0.067 s. One missing picture makes 0.133 and
  // passes, two make 0.2 and do not.
  await expect.poll(async () => (await received(program)).pause, soon).toBeLessThan(0.15);

  await press(status, "立即关闭");
  await press(status, "立即切换");
  // The values set at the start, 2 and "1", have been taken back by the two clicks above.
  await expect.poll(() => beauty(page), soon).toEqual({ MakeUpMaterialID: "", blurAlphaType: 0 });

  // Pausing and going on begins a new stream, which must not inherit the lowered width and rate.
  await press(page, "暂停/结束直播");
  await press(page, "暂停直播");
  await press(page, "继续直播");
  await page.getByRole("dialog").getByRole("button", { name: "立即开播" }).click(soon);
  await shown("当前性能状态良好，可正常直播");
  await expect.poll(() => received(program), soon).toMatchObject({ width: 1080, rate: 25 });
}, 600_000);
