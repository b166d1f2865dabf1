import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { watchEvery } from "#platform/system/forwardTimer.ts";
import { tell } from "#platform/system/leftovers.ts";
import { listProcesses } from "#platform/system/processes.ts";
import { processMark } from "#platform/system/processMark.ts";

import { threadNames } from "../threadNames.ts";
import { type ProbeStudio, startProbeStudio } from "./probeStudio.ts";

/**
 * Processes that hang, which nobody hears of: each is stopped while a live is on the air. What another
 * can take over must go on within seconds; the bounds leave room for a busy machine.
 */
let studio: ProbeStudio;
const stopped = new Set<number>();

beforeAll(async () => {
  studio = await startProbeStudio();
  studio.page.on("crashed", () => studio.page.reload());
  await studio.showCamera();
  await studio.goLive();
  await sleep(4000); // who is well tells what is needed when he is not
});
afterEach(() => {
  for (const pid of stopped) tell(pid, "SIGCONT"); // or it has ended, as it should
  stopped.clear();
});
afterAll(() => studio?.stop());

async function stop(isWanted: (command: string, threads: string) => boolean): Promise<void> {
  const signs = [studio.folder, processMark(studio.folder)];
  const own = (await listProcesses()).filter(({ command }) =>
    signs.some((sign) => command.includes(sign)),
  );
  const found = own.find(({ pid, command }) => isWanted(command, threadNames(pid)));
  if (!found) throw new Error("There is no such process.");
  process.kill(found.pid, "SIGSTOP");
  stopped.add(found.pid);
}

const pictures = async () => {
  const pushes = await studio.pushes();
  return pushes.reduce((sum, push) => sum + push.pictures, 0);
};

/**
 * The longest time without a new picture at the receiver until then, in milliseconds; others have no part in it who
 * held up this process, which is main here.
 */
async function standstill(isOver: () => boolean): Promise<number> {
  let last = performance.now();
  let longest = 0;
  const endWatch = watchEvery(250, (missed) => {
    last += missed;
  });
  for (let count = await pictures(); !isOver(); await sleep(50)) {
    const now = await pictures();
    longest = Math.max(longest, performance.now() - last);
    if (now === count) continue;
    last = performance.now();
    count = now;
  }
  endWatch();
  return longest;
}

const engineOf = async () => (await studio.ask("join")).running.engine;
const { CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED } = StreamingState;
const BACK = [CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED].join();

/** The host reads that his stream is interrupted, and then that it is back. */
function untilTold(): () => boolean {
  const before = studio.told().length;
  return () => studio.told().slice(before).join().endsWith(BACK);
}

test("ffmpeg hangs: another takes over, and the line is not blamed", async () => {
  const engine = await engineOf();
  const before = studio.log.length;
  const [{ since } = { since: 0 }] = await studio.pushes();
  await stop((command) => command.startsWith("push@"));
  let isBack = false;
  const back = vi.waitFor(
    async () => {
      const [push] = await studio.pushes();
      expect(push?.since).toBeGreaterThan(since);
      expect(push?.pictures).toBeGreaterThan(100);
    },
    { timeout: 90_000 },
  );
  void back.finally(() => {
    isBack = true;
  });
  expect(await standstill(() => isBack)).toBeLessThan(20_000);
  await back;
  expect(await engineOf()).toBe(engine);
  // he is told only where it took long enough to be seen
  const told = studio.log.slice(before).join("\n");
  expect(told).toContain("ffmpeg hangs");
  expect(told).not.toMatch(/no picture leaves$/m);
});

test("Chromium's network hangs: another takes over, the host is told, and the engine stays", async () => {
  const engine = await engineOf();
  const isBack = untilTold();
  await stop((command) => command.includes("network.mojom.NetworkService"));
  expect(await standstill(isBack)).toBeLessThan(20_000);
  expect(await engineOf()).toBe(engine);
});

test("the engine hangs: the next one goes on in the same stream", async () => {
  const [{ since } = { since: 0 }] = await studio.pushes();
  const isBack = untilTold();
  // it alone has a worker
  await stop((command, threads) => command.includes("renderer") && threads.includes("Dedicated"));
  expect(await standstill(isBack)).toBeLessThan(40_000);
  expect((await studio.pushes())[0]?.since).toBe(since);
});

test("a page in an endless loop ends, comes back, and the live has gone on", async () => {
  const crashed = vi.fn<() => void>();
  studio.page.once("crashed", crashed);
  studio.page.run("for (;;);").catch(() => {}); // nobody is left to answer
  // it is given ten seconds
  expect(await standstill(() => crashed.mock.calls.length > 0)).toBeLessThan(5000);
  await studio.ask("join");
});

test("Chromium itself hangs: the engine sends on until another has started, and the pages are back", async () => {
  const [{ since } = { since: 0 }] = await studio.pushes();
  await stop((command) => command.includes("--user-data-dir") && !command.includes("--type="));
  let isBack = false;
  studio.page.once("loaded", () => {
    isBack = true;
  });
  expect(await standstill(() => isBack)).toBeLessThan(20_000);
  expect((await studio.pushes())[0]?.since).toBe(since);
  await studio.ask("join");
});
