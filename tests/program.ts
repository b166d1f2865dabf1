import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { type Browser, chromium, type Page } from "playwright-core";
import { test as base } from "vitest";

import type { WindowType } from "#common/windowType.ts";
import { programFolders } from "#shell/start/folders.ts";

/**
 * The built program, seen from outside. It has its own display, data folder and ports, so that
 * programs that run side by side never meet.
 */
export class Program {
  readonly data = mkdtempSync(join(tmpdir(), "workbench-"));
  /** Where it keeps what. */
  readonly folders = programFolders({ WORKBENCH_DATA: this.data });
  /** What the program and its children wrote on the terminal. */
  output = "";
  process: ChildProcess | undefined;
  #environment: NodeJS.ProcessEnv = {};
  #screen: ChildProcess | undefined;
  #windowManager: ChildProcess | undefined;
  #browser: Browser | undefined;

  /** Also after an end, with the same data. Completes when its pages can be reached. */
  async start(environment: NodeJS.ProcessEnv = {}): Promise<void> {
    if (!this.#screen) await this.#openScreen();
    rmSync(this.#debugPortFile, { force: true });
    this.process = this.launch([], environment);
    const address = `http://127.0.0.1:${await this.#debugPort()}`;
    this.#browser = await chromium.connectOverCDP(address);
  }

  /** One more start of the program for the same data folder, as a user's second click. */
  launch(args: readonly string[] = [], environment: NodeJS.ProcessEnv = {}): ChildProcess {
    const launched = spawn(
      process.execPath,
      ["--enable-source-maps", "dist/main/main.js", ...args],
      { env: { ...this.#environment, ...environment }, stdio: ["ignore", "pipe", "pipe"] },
    );
    for (const stream of [launched.stdout, launched.stderr])
      stream.on("data", (text: Buffer) => {
        this.output += text.toString();
      });
    return launched;
  }

  /** Pages of windows and the page that has none. */
  get pages(): Page[] {
    return this.#browser?.contexts().flatMap((context) => context.pages()) ?? [];
  }

  /** The newest window's page of that type, once it is open and loaded. */
  async window(type: WindowType, timeout = 20_000): Promise<Page> {
    const latest = Date.now() + timeout;
    for (;;) {
      const page = this.pages.findLast((each) => each.url().includes(`/${type}.html`));
      if (page) {
        await page.waitForLoadState("load");
        return page;
      }
      if (Date.now() > latest) throw new Error(`No window "${type}" has opened.`);
      await sleep(20);
    }
  }

  isOpen(type: WindowType): boolean {
    return this.pages.some((each) => each.url().includes(`/${type}.html`));
  }

  /** Leaves a picture of each window and the program's output in test-results/<test>. */
  async keepTraces(test: string): Promise<void> {
    const folder = join("test-results", test.replaceAll(/[^\p{L}\p{N}]+/gu, "-"));
    mkdirSync(folder, { recursive: true });
    for (const [index, page] of this.pages.entries()) {
      const name = page.url().replaceAll(/^.*\/|\?.*$/g, "") || "page";
      const path = join(folder, `${index}-${name}.png`);
      await page.screenshot({ path, timeout: 5000 }).catch(() => {}); // it may hang
    }
    console.error(`${this.output}\nPictures of the windows are in ${folder}`);
  }

  /** Ends the program; it can be started again. */
  async end(signal: NodeJS.Signals = "SIGTERM"): Promise<void> {
    await this.#browser?.close().catch(() => {}); // lets go of the connection only
    await end(this.process, signal);
  }

  async stop(): Promise<void> {
    await this.end();
    await end(this.#windowManager);
    await end(this.#screen);
    rmSync(this.data, { recursive: true, force: true, maxRetries: 5 });
  }

  get #debugPortFile(): string {
    return join(this.folders.profile, "DevToolsActivePort");
  }

  async #openScreen(): Promise<void> {
    this.#screen = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "1600x1000x24"], {
      stdio: ["ignore", "ignore", "ignore", "pipe"],
    });
    const [number] = (await once(this.#screen.stdio[3]!, "data")) as [Buffer];
    const DISPLAY = `:${number.toString().trim()}`;
    this.#windowManager = spawn("openbox", { env: { ...process.env, DISPLAY }, stdio: "ignore" });
    const [servicePort, ingestPort] = await freePorts(2);
    this.#environment = {
      ...process.env,
      DISPLAY,
      WORKBENCH_DATA: this.data,
      WORKBENCH_DEBUG_PORT: "0",
      WORKBENCH_SERVICE_PORT: servicePort,
      WORKBENCH_INGEST_PORT: ingestPort,
    };
  }

  async #debugPort(): Promise<string> {
    for (let waited = 0; waited < 20_000; waited += 20) {
      if (this.process?.exitCode !== null) break;
      try {
        const [port] = readFileSync(this.#debugPortFile, "utf8").split("\n");
        if (port) return port;
      } catch {
        // Chromium has not got so far
      }
      await sleep(20);
    }
    throw new Error(`The program did not start:\n${this.output}`);
  }
}

async function freePorts(count: number): Promise<string[]> {
  const servers = Array.from({ length: count }, () => createServer().listen(0, "127.0.0.1"));
  await Promise.all(servers.map((server) => once(server, "listening")));
  const ports = servers.map((server) => String((server.address() as { port: number }).port));
  for (const server of servers) server.close();
  return ports;
}

async function end(child: ChildProcess | undefined, signal?: NodeJS.Signals): Promise<void> {
  if (!child || child.exitCode !== null || child.signalCode !== null) return;
  const ended = once(child, "exit");
  child.kill(signal);
  const hard = setTimeout(() => child.kill("SIGKILL"), 10_000);
  await ended;
  clearTimeout(hard);
}

/** A test that gets the running program; the tests of one file share it. */
export const test = base.extend<{ program: Program; traces: undefined }>({
  program: [
    // oxlint-disable-next-line no-empty-pattern -- Vitest reads the names from here
    async ({}, use) => {
      const program = new Program();
      try {
        await program.start();
        await use(program);
      } finally {
        await program.stop();
      }
    },
    { scope: "file" },
  ],
  traces: [
    async ({ program, task }, use) => {
      await use(undefined);
      if (task.result?.state === "fail") await program.keepTraces(task.name);
    },
    { auto: true },
  ],
});
