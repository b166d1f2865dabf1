import { type ChildProcess, spawn } from "node:child_process";
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { type Browser, chromium, type JSHandle, type Locator, type Page } from "playwright-core";
import { test as base } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { Shell } from "#platform/desktop/page/shell.ts";
import { endLeftovers } from "#platform/system/leftovers.ts";
import { processSigns, programFolders } from "#shell/start/folders.ts";

import { end, openDisplay, type TestDisplay } from "./display.ts";
import { freePorts } from "./freePorts.ts";
import {
  controlPageIn,
  keepStreamsWhole,
  type ServiceControl,
  serviceControl,
} from "./serviceControl.ts";

/*
 * Tests of the running program pass on every machine, each time: one starts Chromium in 0.1 s, another is
 * busy and takes twenty times as long. So a test waits for what it means and never for a time.
 *
 * - A step is over when its outcome can be seen: `expect.poll(read).toBe(wanted)`, `getByText(text).waitFor()`.
 *   A plain `expect(read())` right after a click or a message asks too early.
 * - `program.start()` completes when pages and service answer, `signedIn(program)` when the workbench can be
 *   used. A window that opens hidden, a module of the service and a live come later: wait for what is in them.
 * - What is shown for some seconds only (a toast, a notice) is waited for before the click that brings it, or
 *   kept by the page itself: `clickInNotice`, `untilTold`.
 * - Viewers have a picture or a sound seconds after the host: poll `receivedColours` until it is the wanted one.
 * - Where nothing must happen, let something happen after it that would come later, and look then.
 * - The limits below are for broken programs. A test that needs a longer one waits for the wrong thing.
 * - Display, data folder and ports belong to one program; nothing else may be shared between files.
 */

/** When a test gives up that waits for something: no machine needs so long for it. */
export const soon = { timeout: 90_000 };

/** The same for a whole test that starts the program more than once. */
export const RESTARTS = 400_000;

/** Milliseconds that no machine needs. */
const STARTS_WITHIN = 60_000;
const ENDS_WITHIN = 60_000;

// Who connects while a frame of a page loads takes that for the page's own next document, and would wait for it for ever.
process.env["PLAYWRIGHT_SKIP_NAVIGATION_CHECK"] = "1";

const FIND_SHELL = `(async () => {
  for (const { href } of document.querySelectorAll("link[rel=modulepreload]"))
    for (const found of Object.values(await import(href)))
      if (typeof found?.callSync === "function") return found;
  throw new Error("This page has no line to main.");
})()`;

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
  #display: TestDisplay | undefined;
  #browser: Browser | undefined;

  /**
   * Also after an end, with the same data. Completes when its pages can be reached and the service that
   * comes with it answers; what the host sees comes later.
   */
  async start(environment: NodeJS.ProcessEnv = {}, args: readonly string[] = []): Promise<void> {
    if (!this.#display) await this.#openScreen();
    rmSync(this.#debugPortFile, { force: true });
    const said = this.output.length;
    this.process = this.launch(args, environment);
    await this.connect();
    // the second where a test has a service of its own, on whose port this one would listen
    const service = /^Sign in as|^The local service does not start/m;
    await this.#started(() => service.test(this.output.slice(said)) || undefined);
  }

  /** Again after a page's process has died: the connection knows nothing of what came then. */
  async connect(): Promise<void> {
    await this.leave();
    this.#browser = await chromium.connectOverCDP(await this.#debugAddress(), { noDefaults: true });
    for (const context of this.#browser.contexts()) context.setDefaultTimeout(soon.timeout);
  }

  /**
   * Addresses of its pages' frames, asked without a connection: one that begins while a frame loads keeps it from
   * coming.
   */
  async frames(): Promise<string[]> {
    const answer = await fetch(`${await this.#debugAddress()}/json/list`);
    const targets = (await answer.json()) as { type: string; url: string }[];
    return targets.filter(({ type }) => type === "iframe").map(({ url }) => url);
  }

  /** Nobody looks at its pages until `connect`: that costs it some work. */
  async leave(): Promise<void> {
    await this.#browser?.close().catch(() => {}); // lets go of the connection only
    this.#browser = undefined;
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

  /** Its screen, for DISPLAY. */
  get display(): string {
    return this.#display?.name ?? "";
  }

  /** Pages of windows and the page that has none. */
  get pages(): Page[] {
    return this.#browser?.contexts().flatMap((context) => context.pages()) ?? [];
  }

  /** The newest window's page of that type, once it is open and loaded. */
  async window(type: WindowType, timeout = soon.timeout): Promise<Page> {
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

  /** Answers the folder chooser that is open or opens next. */
  chooseFolder(path: string): void {
    const answer = join(this.data, "chosen");
    writeFileSync(`${answer}.part`, path);
    renameSync(`${answer}.part`, answer); // one that is read half written is no answer
  }

  /** A page's own line to main, for what its user interface does not offer. */
  async shellOf(page: Page): Promise<JSHandle<Shell>> {
    return page.evaluateHandle<Shell>(FIND_SHELL);
  }

  /** The account that the terminal names; each start gives it another password. */
  get account(): { name: string; password: string } {
    const named = [...this.output.matchAll(/Sign in as (\S+) with (\S+)/g)];
    const [, name = "", password = ""] = named.at(-1) ?? [];
    return { name, password };
  }

  /** In the login window. */
  async signIn({ name, password } = this.account): Promise<void> {
    const login = await this.window(WindowType.LOGIN);
    const form = login.frameLocator("iframe");
    await write(form.getByLabel("账号"), name);
    await write(form.getByLabel("密码"), password);
    await form.getByRole("button", { name: "登录" }).click();
  }

  /** Lines of the main process. */
  get log(): string {
    return readFileSync(join(this.folders.logs, "main.log"), "utf8");
  }

  /** Lines of the process beside it. */
  get supportLog(): string {
    const names = readdirSync(this.folders.logs).filter((name) => name.startsWith("support-"));
    return names.map((name) => readFileSync(join(this.folders.logs, name), "utf8")).join("");
  }

  /** A store file's content as it lies on the disk. */
  stored(store: string): Record<string, unknown> {
    const file = join(this.folders.userData, `${store}.json`);
    return JSON.parse(readFileSync(file, "utf8")) as Record<string, unknown>;
  }

  /** Where the scenes of the host lie who has signed in. */
  get scenes(): string {
    const account = String(this.stored("config")[StoreKey.LOGIN_ID]);
    return join(this.folders.userData, "scenes", account);
  }

  isOpen(type: WindowType): boolean {
    return this.pages.some((each) => each.url().includes(`/${type}.html`));
  }

  /** Where the local service that the program has started answers. */
  get servicePort(): string {
    return this.#environment["WORKBENCH_SERVICE_PORT"] ?? "";
  }

  /** The switches of that service. */
  get service(): ServiceControl {
    return serviceControl(controlPageIn(this.output) ?? "");
  }

  /** Leaves a picture of each window and the program's logs in test-results/<test>. */
  async keepTraces(test: string): Promise<void> {
    const folder = join("test-results", test.replaceAll(/[^\p{L}\p{N}]+/gu, "-"));
    mkdirSync(folder, { recursive: true });
    for (const [index, page] of this.pages.entries()) {
      const name = page.url().replaceAll(/^.*\/|\?.*$/g, "") || "page";
      const path = join(folder, `${index}-${name}.png`);
      await page.screenshot({ path, timeout: 5000 }).catch(() => {}); // it may hang
    }
    const { logs } = this.folders;
    if (existsSync(logs)) cpSync(logs, join(folder, "logs"), { recursive: true });
    console.error(`${this.output}\nPictures of the windows and the logs are in ${folder}`);
  }

  /** Ends the program; it can be started again. */
  async end(signal: NodeJS.Signals = "SIGTERM"): Promise<void> {
    await this.leave();
    if (this.process) await end(this.process, signal, ENDS_WITHIN);
  }

  async stop(): Promise<void> {
    await this.end();
    // what outlives a program that was killed would still write there
    await endLeftovers(processSigns(this.folders));
    await this.#display?.stop();
    await rm(this.data, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
  }

  async #debugAddress(): Promise<string> {
    const port = await this.#started(() => {
      try {
        return readFileSync(this.#debugPortFile, "utf8").split("\n")[0];
      } catch {
        return undefined; // Chromium has not got so far
      }
    });
    return `http://127.0.0.1:${port}`;
  }

  get #debugPortFile(): string {
    return join(this.folders.profile, "DevToolsActivePort");
  }

  async #openScreen(): Promise<void> {
    this.#display = await openDisplay();
    keepStreamsWhole(join(this.data, "localservice"));
    const chooser = join(this.data, "chooser");
    const script = `#!/bin/sh\ncd "${this.data}"\nuntil cat chosen 2>/dev/null; do sleep 0.1; kill -0 $PPID || exit 1; done\nrm chosen\n`;
    writeFileSync(chooser, script, { mode: 0o755 });
    const [servicePort, ingestPort, pagePort, crashPort] = await freePorts(4);
    this.#environment = {
      ...process.env,
      DISPLAY: this.#display.name,
      WORKBENCH_DATA: this.data,
      WORKBENCH_DEBUG_PORT: "0",
      WORKBENCH_FOLDER_CHOOSER: chooser,
      WORKBENCH_SERVICE_PORT: servicePort,
      WORKBENCH_INGEST_PORT: ingestPort,
      WORKBENCH_PAGE_PORT: pagePort,
      ROSTREL_CRASH_PORT: crashPort,
    };
  }

  /** A sign that it has got so far. */
  async #started<Sign>(read: () => Sign | undefined): Promise<Sign> {
    const latest = Date.now() + STARTS_WITHIN;
    while (Date.now() < latest && this.process?.exitCode === null) {
      const sign = read();
      if (sign) return sign;
      await sleep(20);
    }
    throw new Error(`The program did not start:\n${this.output}`);
  }
}

/** Into a field of a frame, which a busy browser may not have given the keyboard yet: then nothing comes there. */
export async function write(field: Locator, text: string): Promise<void> {
  const latest = Date.now() + soon.timeout;
  do await field.fill(text, soon);
  while ((await field.inputValue(soon)) !== text && Date.now() < latest);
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
