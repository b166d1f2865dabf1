import { type ChildProcess, spawn } from "node:child_process";
import { EventEmitter, once } from "node:events";
import { existsSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { setTimeout as sleep } from "node:timers/promises";

import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";

import { hostLocale } from "#platform/desktop/main/hostLocale.ts";

/**
 * The system's Chromium, started over a pipe, and its DevTools protocol. This module loads next to
 * nothing, so that Chromium starts while the rest of the program is still being read.
 */

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
export type ParametersOf<Name extends keyof Commands> = Commands[Name]["paramsType"];
export type ResultOf<Name extends keyof Commands> = Commands[Name]["returnType"];
export type EventOf<Name extends keyof Events> = Events[Name][0];

/** The sound server keeps it with all that this program plays. */
export const OWN_SOUND = "workbench.own=1";

export interface ChromiumOptions {
  /** Chromium's own folder; one program at a time can use it. */
  profile: string;
  headless: boolean;
  /** Lets any local program steer the windows: tests and looking in from outside only. */
  debugPort?: string | undefined;
  switches?: readonly string[];
  /** What is left of processes that crashed; Chromium's own place when absent. */
  crashFolder?: string;
}

/** Written before a profile's first start; Chromium keeps them afterwards. */
const PREFERENCES = {
  profile: { cookie_controls_mode: 0 }, // the service's cookies are third-party ones to our pages
  // a browser's own boxes have no place over the program's windows
  download_bubble: { partial_view_enabled: false },
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

const SWITCHES = [
  "--no-startup-window",
  "--enable-unsafe-extension-debugging", // our own extension opens the windows
  "--disable-backgrounding-occluded-windows", // a covered page goes on at full speed
  "--disable-background-timer-throttling",
  "--disable-features=LocalNetworkAccessChecks,Translate",
  "--autoplay-policy=no-user-gesture-required",
  "--allow-loopback-in-peer-connection", // two programs on one machine meet without a network
  "--lang=zh-CN", // its own words: fields of dates, calendars
  "--force-dark-mode", // a window is dark before anything is drawn in it
  "--hide-crash-restore-bubble",
  "--no-first-run",
  "--no-default-browser-check",
  "--disable-quic",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  "--password-store=basic",
];

const LAST_WORDS_WITHIN = 300;
/** A line of its log; that a desk has no message bus hinders nothing. */
const SERIOUS = /^\[[^\]]*:(?:ERROR|FATAL):(?!dbus\/)[^\]]*\] (.*)/;

const LOCKS = ["SingletonLock", "SingletonCookie", "SingletonSocket"];

/**
 * Beside the headless one. It would choose Wayland by itself where it can, and there no program places its own
 * windows. Main does, over X11, which such a desktop offers, too.
 */
const ON_A_DISPLAY = ["--ozone-platform=x11"];
/** The desktop's own chooser asks the host what he shares; Chromium would ask him first. */
const ON_WAYLAND = ["--use-fake-ui-for-media-stream"];

/** Chromium refuses its sandbox to root; the second switch hides its bar about the first. */
const AS_ROOT = ["--no-sandbox", "--test-type"];

/** Without a display windows are drawn but nobody sees them. */
export function hasDisplay(): boolean {
  const [, screen] = /^(?:unix)?:(\d+)/.exec(process.env["DISPLAY"] ?? "") ?? [];
  return screen !== undefined && existsSync(`/tmp/.X11-unix/X${screen}`);
}

/** Such a desktop shows its screens, and the windows that are not X11's, only through its portal. */
export function isOnWayland(): boolean {
  return Boolean(process.env["WAYLAND_DISPLAY"]);
}

/** One connection to a target (a page, a frame, a worker) or to the browser itself. */
export class Session {
  readonly chromium: Chromium;
  readonly id: string | undefined;
  readonly targetId: string;
  readonly targetType: string;
  readonly #events = new EventEmitter();

  constructor(chromium: Chromium, id: string | undefined, targetId: string, targetType: string) {
    this.chromium = chromium;
    this.id = id;
    this.targetId = targetId;
    this.targetType = targetType;
    this.#events.setMaxListeners(0);
  }

  send<Name extends keyof Commands>(
    method: Name,
    ...params: ParametersOf<Name>
  ): Promise<ResultOf<Name>> {
    return this.chromium.command(method, params[0], this.id) as Promise<ResultOf<Name>>;
  }

  /** For what may fail because its target has just gone. */
  tell<Name extends keyof Commands>(method: Name, ...params: ParametersOf<Name>): void {
    this.send(method, ...params).catch(() => {});
  }

  on<Name extends keyof Events>(event: Name, listener: (data: EventOf<Name>) => void): () => void {
    this.#events.on(event, listener);
    return () => this.#events.off(event, listener);
  }

  once<Name extends keyof Events>(event: Name): Promise<EventOf<Name>> {
    return new Promise((resolve) => {
      this.#events.once(event, resolve);
    });
  }

  emit(event: string, data: unknown): void {
    this.#events.emit(event, data);
  }

  /** The value of a script's result; a promise is awaited. */
  async evaluate(expression: string): Promise<unknown> {
    const { result, exceptionDetails } = await this.send("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }
}

interface Waiting {
  method: string;
  sessionId: string | undefined;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

export class Chromium {
  readonly browser = new Session(this, undefined, "", "browser");
  /** Completes when the process has ended, whatever the cause. */
  readonly ended: Promise<void>;
  readonly #process: ChildProcess;
  readonly #input: Writable;
  readonly #sessions = new Map<string, Session>();
  readonly #waiting = new Map<number, Waiting>();
  #commands = 0;
  #hasEnded = false;
  #errorOutput = "";

  constructor(options: ChromiumOptions) {
    const { crashFolder, profile } = options;
    // It names the machine: after a change of that name Chromium would refuse its own folder. That only
    // one program uses it is the caller's care.
    for (const lock of LOCKS) rmSync(join(profile, lock), { force: true });
    if (crashFolder) mkdirSync(crashFolder, { recursive: true });
    this.#process = spawn("chromium", switchesFor(options), {
      detached: true, // "ctrl+c" on the terminal ends the program, and the program ends it
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      env: {
        ...process.env,
        ...hostLocale(),
        PULSE_PROP: OWN_SOUND,
        LANGUAGE: "zh_CN",
        // a desktop that was started from a terminal does not say so, and Chromium would not ask its portal
        ...(isOnWayland() && { XDG_SESSION_TYPE: "wayland" }),
        ...(crashFolder && { BREAKPAD_DUMP_LOCATION: crashFolder }),
      },
    });
    this.#input = this.#process.stdio[3] as Writable;
    this.#input.on("error", () => {}); // it has died: `ended` says so
    this.#read(this.#process.stdio[4] as Readable);
    this.#process.stderr?.on("data", (chunk: Buffer) => {
      this.#errorOutput = (this.#errorOutput + chunk.toString()).slice(-4000);
    });
    this.ended = new Promise((resolve) => {
      const end = (error?: Error) => {
        if (error) this.#errorOutput = error.message;
        this.#hasEnded = true;
        for (const { reject, method } of this.#waiting.values())
          reject(new Error(`${method}: Chromium has ended`));
        this.#waiting.clear();
        resolve();
      };
      this.#process.once("error", end);
      this.#process.once("exit", () => end());
    });
  }

  get processId(): number | undefined {
    return this.#process.pid;
  }

  get hasEnded(): boolean {
    return this.#hasEnded;
  }

  /** What it last wrote about itself: the reason of a failed start or of a page's death. */
  get errorOutput(): string {
    return this.#errorOutput;
  }

  /** After its end: why it has ended, where it knows, without what its log puts before each line. */
  async lastWords(): Promise<string> {
    const output = this.#process.stderr;
    // what it has started may still hold the output, and says nothing
    if (output && !output.readableEnded)
      await Promise.race([once(output, "end"), sleep(LAST_WORDS_WITHIN)]);
    const lines = this.#errorOutput.trim().split("\n");
    const errors = lines.flatMap((line) => SERIOUS.exec(line)?.[1] ?? []);
    return (errors.length > 0 ? errors : lines).slice(-2).join("\n");
  }

  command(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    if (this.#hasEnded) return Promise.reject(new Error(`${method}: Chromium has ended`));
    const id = ++this.#commands;
    this.#input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { method, sessionId, resolve, reject });
    });
  }

  async attach(targetId: string): Promise<Session> {
    const { sessionId } = await this.browser.send("Target.attachToTarget", {
      targetId,
      flatten: true,
    });
    return this.session(sessionId);
  }

  session(sessionId: string): Session {
    const session = this.#sessions.get(sessionId);
    if (!session) throw new Error("the target has gone");
    return session;
  }

  /** One that hangs hears nothing else. */
  kill(): void {
    this.#process.kill("SIGKILL");
  }

  /** Asks it to end in order, so that cookies reach the disk. */
  async close(): Promise<void> {
    this.browser.tell("Browser.close");
    const hard = setTimeout(() => this.#process.kill("SIGKILL"), 4000);
    await this.ended;
    clearTimeout(hard);
  }

  #read(output: Readable): void {
    let parts: Buffer[] = [];
    output.on("error", () => {});
    output.on("data", (chunk: Buffer) => {
      let rest = chunk;
      for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
        const message = Buffer.concat([...parts, rest.subarray(0, end)]).toString();
        parts = [];
        rest = rest.subarray(end + 1);
        try {
          this.#receive(JSON.parse(message));
        } catch (error) {
          // a listener's fault is told like any other, and costs nobody the messages behind it
          queueMicrotask(() => {
            throw error;
          });
        }
      }
      if (rest.length > 0) parts.push(rest);
    });
  }

  #receive(message: {
    id?: number;
    result?: unknown;
    error?: { message: string };
    method?: string;
    params?: unknown;
    sessionId?: string;
  }): void {
    if (message.id !== undefined) {
      const waiting = this.#waiting.get(message.id);
      this.#waiting.delete(message.id);
      if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
      else waiting?.resolve(message.result);
      return;
    }
    if (message.method === "Target.attachedToTarget") {
      const { sessionId, targetInfo } = message.params as EventOf<"Target.attachedToTarget">;
      this.#sessions.set(
        sessionId,
        new Session(this, sessionId, targetInfo.targetId, targetInfo.type),
      );
    }
    if (message.method === "Target.targetCrashed") {
      const { targetId } = message.params as EventOf<"Target.targetCrashed">;
      for (const [sessionId, session] of this.#sessions)
        if (session.targetId === targetId) this.#refuse(sessionId);
    }
    if (message.method === "Target.detachedFromTarget") {
      const { sessionId } = message.params as EventOf<"Target.detachedFromTarget">;
      this.#sessions.delete(sessionId);
      this.#refuse(sessionId);
    }
    const session = message.sessionId ? this.#sessions.get(message.sessionId) : this.browser;
    if (message.method) session?.emit(message.method, message.params);
  }

  /** What was still asked of a target that has died or gone is not answered, or only by its next page. */
  #refuse(sessionId: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (waiting.sessionId !== sessionId) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error(`${waiting.method}: the target has gone`));
    }
  }
}

function switchesFor({ profile, headless, debugPort, switches = [] }: ChromiumOptions): string[] {
  const preferences = join(profile, "Default", "Preferences");
  if (!existsSync(preferences)) {
    mkdirSync(join(profile, "Default"), { recursive: true });
    writeFileSync(preferences, JSON.stringify(PREFERENCES));
  }
  return [
    ...SWITCHES,
    ...(process.getuid?.() === 0 ? AS_ROOT : []),
    ...(headless ? ["--headless", "--screen-info={1920x1080}"] : ON_A_DISPLAY),
    ...(isOnWayland() ? ON_WAYLAND : []),
    "--remote-debugging-pipe",
    ...(debugPort === undefined ? [] : [`--remote-debugging-port=${debugPort}`]),
    `--user-data-dir=${profile}`,
    ...switches,
  ];
}
