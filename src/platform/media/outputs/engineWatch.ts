import type { BackgroundPage, Desktop } from "#platform/desktop/main/contract.ts";

export interface EngineWatchOptions {
  readonly desktop: Desktop;
  readonly address: string;
  /** No engine runs from now on, until the next says hello. */
  readonly onGone: () => void;
  readonly log: (text: string) => void;
}

/** An engine that says nothing for this long hangs: its figures come every second. */
const SILENCE = 3000;
/** Time for a new one to load, on a busy machine too. */
const LOADING = 8000;

/** Keeps an engine running: a dead or hanging one is replaced at once. */
export class EngineWatch {
  readonly #options: EngineWatchOptions;
  #page: BackgroundPage | undefined;
  #patience = LOADING;
  #heard = Date.now();
  #timer: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor(options: EngineWatchOptions) {
    this.#options = options;
  }

  async open(): Promise<void> {
    const { desktop, address, log } = this.#options;
    this.#page = await desktop.openBackgroundPage(address);
    this.#page.on("crashed", () => {
      log("the engine has ended");
      this.#replace();
    });
    this.#heard = Date.now();
    this.#timer = setInterval(() => {
      if (Date.now() - this.#heard < this.#patience) return;
      log("the engine does not answer");
      void this.kill();
    }, 250);
  }

  get page(): BackgroundPage | undefined {
    return this.#page;
  }

  /** It said hello or anything else: it works. */
  heard(): void {
    this.#heard = Date.now();
    this.#patience = SILENCE;
  }

  /** Ends its process; "crashed" follows, and with it the next engine. */
  async kill(): Promise<void> {
    this.#heard = Date.now();
    const pid = await this.#page?.processId();
    if (pid !== undefined) process.kill(pid, "SIGKILL");
    else this.#replace();
  }

  close(): void {
    this.#isClosed = true;
    clearInterval(this.#timer);
  }

  #replace(): void {
    if (this.#isClosed) return;
    this.#options.onGone();
    this.#patience = LOADING;
    this.#heard = Date.now();
    // where all of Chromium died there is nothing to reload: the desktop brings the page back
    this.#page?.reload().catch((error: unknown) => {
      this.#options.log(`the engine cannot be loaded yet: ${String(error)}`);
    });
  }
}
