import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync, mkdtempSync, readdirSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";

const SWITCHES = [
  "--headless",
  "--remote-debugging-pipe", // it ends when this process does
  "--allow-loopback-in-peer-connection",
  "--use-fake-device-for-media-stream",
  "--use-fake-ui-for-media-stream", // only who may open a microphone tells others where he is
  "--autoplay-policy=no-user-gesture-required",
  "--disable-background-timer-throttling",
  "--disable-backgrounding-occluded-windows",
  "--disable-renderer-backgrounding",
  "--disable-background-networking",
  "--disable-features=LocalNetworkAccessChecks,Translate",
  "--no-first-run",
];
const AS_ROOT = ["--no-sandbox"];

/** A browser's children may still write there; what stays goes with the next start. */
const remove = (profile: string) =>
  void rm(profile, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 }).catch(
    () => {},
  );

/**
 * A browser without a window that shows the guests' pages; it runs while there are any. Its profiles lie in
 * `folder`.
 */
export class GuestBrowser {
  readonly #folder: string;
  #process: ChildProcess | undefined;
  #commands = 0;
  #waiting = new Map<number, (result: { targetId?: string }) => void>();

  constructor(folder: string) {
    this.#folder = folder;
    mkdirSync(folder, { recursive: true });
    for (const left of readdirSync(folder)) remove(join(folder, left));
  }

  /** Completes with the page's name for `close`. */
  async open(address: string): Promise<string> {
    this.#start();
    const { targetId } = await this.#command("Target.createTarget", { url: address });
    if (targetId === undefined) throw new Error("the guest's page does not open");
    return targetId;
  }

  close(page: string): void {
    void this.#command("Target.closeTarget", { targetId: page });
  }

  end(): void {
    this.#process?.kill();
    this.#process = undefined;
  }

  #start(): void {
    if (this.#process) return;
    const profile = mkdtempSync(join(this.#folder, "profile-"));
    const switches = [...SWITCHES, ...(process.getuid?.() === 0 ? AS_ROOT : [])];
    const browser = spawn("chromium", [...switches, `--user-data-dir=${profile}`, "about:blank"], {
      stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
    });
    this.#process = browser;
    const waiting = (this.#waiting = new Map()); // the one before may end later than this one begins
    browser.once("error", (error) => console.error("No guest can come:", error.message));
    browser.once("exit", () => {
      if (this.#process === browser) this.#process = undefined;
      for (const answer of waiting.values()) answer({});
      remove(profile);
    });
    (browser.stdio[3] as Writable).on("error", () => {});
    let rest = "";
    (browser.stdio[4] as Readable).on("data", (data: Buffer) => {
      const texts = (rest + data.toString()).split("\0");
      rest = texts.pop() ?? "";
      for (const text of texts) {
        const { id, result } = JSON.parse(text) as { id?: number; result?: object };
        if (id === undefined) continue;
        waiting.get(id)?.(result ?? {});
        waiting.delete(id);
      }
    });
  }

  #command(method: string, params: object): Promise<{ targetId?: string }> {
    const pipe = this.#process?.stdio[3] as Writable | undefined;
    if (!pipe) return Promise.resolve({});
    const id = ++this.#commands;
    pipe.write(`${JSON.stringify({ id, method, params })}\0`);
    return new Promise((resolve) => {
      this.#waiting.set(id, resolve);
    });
  }
}
