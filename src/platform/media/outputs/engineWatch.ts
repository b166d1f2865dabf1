import type { BackgroundPage, Desktop } from "#platform/desktop/main/contract.ts";

export interface EngineWatchOptions {
  readonly desktop: Desktop;
  readonly address: string;
  readonly log: (text: string) => void;
}

/**
 * How long each sign of life may be missing, in milliseconds. Packets come 40 times a second from the
 * part that makes the pictures; figures come once a second by way of the page, which may be busy
 * without harm to the stream.
 */
const MOST = { packets: 4000, figures: 15_000 };
/**
 * Time for an engine to load, with all of Chromium too. Each one that needs more doubles it for the
 * next: on a machine that is too busy, starting over only makes things worse.
 */
const LOADING = 60_000;

type Sign = keyof typeof MOST;

/** Keeps an engine running: a dead or hanging one is replaced at once. */
export class EngineWatch {
  readonly #options: EngineWatchOptions;
  #page: BackgroundPage | undefined;
  /** Until when each sign must have come. */
  readonly #due: Record<Sign, number> = { packets: Infinity, figures: Infinity };
  #loading = LOADING;
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor(options: EngineWatchOptions) {
    this.#options = options;
  }

  /** Nobody has to wait for it: what the engine must do reaches it when it has loaded. */
  open(): void {
    const { desktop, address, log } = this.#options;
    this.gone();
    this.#timer = setInterval(() => {
      const now = Date.now();
      if (now < this.#due.packets && now < this.#due.figures) return;
      log("the engine does not answer");
      this.#loading *= 2;
      void this.kill();
    }, 250);
    desktop.openBackgroundPage(address).then(
      (page) => {
        this.#page = page;
        page.on("crashed", () => {
          if (this.#isClosed) return;
          log("the engine has ended");
          this.#reload();
        });
      },
      (error: unknown) => log(`the engine does not start: ${String(error)}`),
    );
  }

  /** Packets come only while somebody takes them. */
  expectPackets(on: boolean): void {
    this.#due.packets = on ? Date.now() + this.#loading : Infinity;
  }

  heard(sign: Sign): void {
    if (this.#due[sign] !== Infinity) this.#due[sign] = Date.now() + MOST[sign];
    if (sign === "figures") this.#loading = LOADING;
  }

  /** It has ended, or there was none: the next one has time to load. */
  gone(): void {
    const due = Date.now() + this.#loading;
    this.#due.figures = due;
    if (this.#due.packets !== Infinity) this.#due.packets = due;
  }

  /** Ends its process; "crashed" follows, and with it the next engine. */
  async kill(): Promise<void> {
    this.gone();
    try {
      const pid = await this.#page?.processId();
      if (pid === undefined) this.#reload();
      else process.kill(pid, "SIGKILL");
    } catch (error) {
      this.#options.log(`the engine cannot be ended: ${String(error)}`);
    }
  }

  close(): void {
    this.#isClosed = true;
    clearInterval(this.#timer);
  }

  #reload(): void {
    this.gone();
    // where all of Chromium died there is nothing to reload: the desktop brings the page back
    this.#page?.reload().catch((error: unknown) => {
      this.#options.log(`the engine cannot be loaded yet: ${String(error)}`);
    });
  }
}
