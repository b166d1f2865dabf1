import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import type { JSHandle } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { Shell } from "#platform/desktop/page/shell.ts";

import { end, openDisplay, type TestDisplay } from "../display.ts";
import { Program } from "../program.ts";
import { cpuTimeOf } from "./cpuTime.ts";
import { hold, median, note } from "./figure.ts";

const TURNS = 5;
/** In milliseconds: what a start leaves to do later is over; long enough for an even figure. */
const SETTLED = 20_000;
const MEASURED = 20_000;
const program = new Program();
const profile = mkdtempSync(join(tmpdir(), "bench-"));
let display: TestDisplay;

beforeAll(async () => {
  display = await openDisplay();
  await program.start(); // the first start makes profile and stores
  await program.signIn();
  await program.window(WindowType.STREAMING);
});
afterAll(async () => {
  await program.stop();
  await display.stop();
  rmSync(profile, { recursive: true, force: true, maxRetries: 10 });
});

test("start", async () => {
  const times = { workbench: [] as number[], emptyPage: [] as number[], node: [] as number[] };
  await emptyPage(); // makes the profile
  for (let turn = 0; turn < TURNS; turn++) {
    times.emptyPage.push(await emptyPage());
    times.node.push(startOfNode());
    await program.end();
    times.workbench.push(await startOfWorkbench());
  }
  await program.connect();
  const [workbench, alone, node] = [times.workbench, times.emptyPage, times.node].map(median) as [
    number,
    number,
    number,
  ];
  note(
    `The workbench can be used after ${Math.round(workbench)} ms, Chromium alone shows an empty page after ${Math.round(alone)} ms, Node starts in ${Math.round(node)} ms.`,
  );
  // how fast Chromium starts differs between machines by more than how fast they read programs
  hold({
    name: "start",
    value: (workbench - alone) / node,
    bound: 12,
    unit: "starts of Node, from an empty page until the workbench can be used",
  });
});

test.each([
  ["open, nothing on the air", 0.16, () => Promise.resolve()],
  [
    "minimised",
    0.08,
    async () => {
      const page = await program.window(WindowType.STREAMING);
      await page.getByRole("button", { name: "最小化" }).click();
    },
  ],
] as const)("idle, %s", async (name, bound, prepare) => {
  await program.window(WindowType.STREAMING);
  await prepare();
  await program.leave();
  await sleep(SETTLED);
  const used = await cpuTimeOf(() => sleep(MEASURED), /localservice/, program.process?.pid);
  await program.connect();
  hold({ name: `idle, ${name}`, value: used / (MEASURED / 1000), bound, unit: "of a core" });
});

test.each([
  ["blocking call", "call", 1],
  ["message", "message", 0.2],
  ["store read", "read", 0.01],
] as const)("%s", async (name, kind, bound) => {
  const times = await timesInPage();
  const value = times[kind] / times.request;
  hold({ name, value, bound, unit: "times a plain HTTP request of the same page" });
});

/** Milliseconds: a piece of work like the program's own at its start. */
function startOfNode(): number {
  const started = performance.now();
  execFileSync(process.execPath, ["--eval", "0"]);
  return performance.now() - started;
}

/** Milliseconds from its start until Chromium has drawn an empty page. */
async function emptyPage(): Promise<number> {
  const server = createServer((request, response) => {
    if (request.url === "/drawn") server.emit("drawn");
    const told = 'requestAnimationFrame(() => requestAnimationFrame(() => fetch("/drawn")))';
    response.setHeader("Content-Type", "text/html");
    response.end(`<!doctype html><title>empty</title><script>${told}</script>`);
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  const started = performance.now();
  const chromium = spawn(
    "chromium",
    [
      "--no-first-run",
      "--disable-sync",
      "--disable-component-update",
      "--disable-background-networking",
      "--password-store=basic",
      ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
      `--user-data-dir=${profile}`,
      `--app=http://localhost:${port}/`,
    ],
    { env: { ...process.env, DISPLAY: display.name }, stdio: "ignore" },
  );
  await once(server, "drawn");
  const took = performance.now() - started;
  await end(chromium);
  server.close();
  server.closeAllConnections();
  return took;
}

/** The same until the workbench's page is loaded, as the program's own log has it. */
async function startOfWorkbench(): Promise<number> {
  const before = program.log.length;
  const started = Date.now();
  program.process = program.launch();
  for (;;) {
    const line = /\[(\S+)\] \[info\] Perf_Time_AppStartup_Streaming_End/.exec(
      program.log.slice(before),
    );
    if (line) return Date.parse(line[1]!) - started;
    await sleep(20);
  }
}

let times: Promise<Record<"call" | "request" | "message" | "read", number>> | undefined;

/** Milliseconds each, measured once for the three figures. */
function timesInPage() {
  times ??= measureInPage();
  return times;
}

async function measureInPage() {
  const page = await program.window(WindowType.STREAMING);
  const host: JSHandle<Shell> = await program.shellOf(page);
  return host.evaluate(
    async (line, [bounds, echo, key]) => {
      // oxlint-disable unicorn/consistent-function-scoping -- this runs in the page, which knows nothing outside of it
      const { XMLHttpRequest } = globalThis as unknown as {
        XMLHttpRequest: new () => { open(...how: unknown[]): void; send(): void };
      };
      const each = (count: number, work: (index: number) => unknown) => {
        const started = performance.now();
        for (let index = 0; index < count; index++) work(index);
        return (performance.now() - started) / count;
      };
      const calls: number[] = [];
      const requests: number[] = [];
      for (let turn = 0; turn < 10; turn++) {
        calls.push(each(10, () => line.callSync(bounds, { type: "streaming" })));
        requests.push(
          each(10, (index) => {
            const request = new XMLHttpRequest();
            request.open("GET", `/none?${turn}-${index}`, false);
            request.send();
          }),
        );
      }
      const middle = (values: number[]) => values.toSorted((a, b) => a - b)[5]!;

      const count = 5000;
      const started = performance.now();
      await new Promise<void>((resolve) => {
        line.on("bench", (index) => index === count && resolve());
        for (let index = 1; index <= count; index++)
          line.post(echo, { event: "bench", payload: index });
      });
      const message = (performance.now() - started) / count;
      const store = line.openStore("config");
      const read = each(100_000, () => store.read()[key]);
      return { call: middle(calls), request: middle(requests), message, read };
    },
    [IpcChannel.GET_WINDOW_BOUND, IpcChannel.SEND_TO_MYSEFT, StoreKey.APP_VERSION] as const,
  );
}
