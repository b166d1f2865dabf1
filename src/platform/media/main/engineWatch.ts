import type { BackgroundPage, Desktop } from "#platform/desktop/main/contract.ts";
import type { EngineState } from "#platform/media/programme/running.ts";
import { watchEvery } from "#platform/system/forwardTimer.ts";
import { isResting } from "#platform/system/resting.ts";

export interface EngineWatchOptions {
  readonly desktop: Desktop;
  readonly address: string;
  readonly log: (text: string) => void;
  /** Pictures come and no sound with them: the engine is to mix it anew, and the host is to hear of it. */
  readonly onSilence: (isNews: boolean) => void;
  /** Where the next ones are lost as well the host is to hear of it, until one works. */
  readonly onState: (state: EngineState) => void;
}

/**
 * How long each sign of life may be missing, in milliseconds. Packets come 40 times a second from the
 * part that makes the pictures; figures come once a second by way of its page and of Chromium, which may be
 * busy, or hang, without harm to the stream.
 */
const MOST = { packets: 3000, figures: 15_000 };
/** While pictures flow: others see sooner that Chromium hangs, and a page that does is replaced after all. */
const FLOWING = 60_000;
/** Figures that come so much later than the last packet say that the engine lives. */
const AFTERWARDS = 1500;
/**
 * Time for an engine to load, with all of Chromium too. Each one that needs more doubles it for the
 * next: on a machine that is too busy, starting over only makes things worse.
 */
const LOADING = 60_000;
/** One that does nothing at all for so long while it loads hangs; after each such one twice as long. */
const STILL = 5000;
/** Who is lost after so long had worked, and the next one most likely does. */
const PROVEN = 10_000;
/** One that is replaced sooner nobody need hear of. */
const REPLACED_WITHIN = 5000;
const LOOK_EVERY = 250;
const LATE = 500;
/**
 * How long pictures may come without sound; silence is sent too. Each remedy has twice as long to work as the
 * one before, and the second is the next engine: a machine that cannot mix still shows its host.
 */
const SOUNDLESS = 2000;
const LONGEST_SOUNDLESS = 60_000;

type Sign = keyof typeof MOST;

/** Keeps an engine running: a dead or hanging one is replaced at once. */
export class EngineWatch {
  readonly #options: EngineWatchOptions;
  #page: BackgroundPage | undefined;
  #process: number | undefined;
  /** It has not spoken yet. */
  #isNew = true;
  /** Until when each sign must have come, by `performance.now()`. */
  readonly #due: Record<Sign, number> = { packets: Infinity, figures: Infinity };
  /** Of the sound that belongs to the pictures, in the same way. */
  #soundDue = Infinity;
  #soundless = SOUNDLESS;
  #loading = LOADING;
  /** For how long it has been seen to do nothing while it loads or packets are missing. */
  #rested = 0;
  /** It was made anew, and no packet has come since. */
  #isLineNew = false;
  /** How many have been lost since one had proven itself, and when the first of them was. */
  #losses = { count: 0, since: 0 };
  #worksSince: number | undefined;
  #hasWorked = false;
  #state: EngineState = "awaited";
  #endWatch: () => void = () => {};
  #isClosed = false;

  constructor(options: EngineWatchOptions) {
    this.#options = options;
  }

  /** Nobody has to wait for it: what the engine must do reaches it when it has loaded. */
  open(): void {
    const { desktop, address, log } = this.#options;
    this.gone();
    this.#endWatch = watchEvery(LOOK_EVERY, (missed) => this.#look(missed));
    const page = desktop.openBackgroundPage(address);
    this.#page = page;
    page.on("begun", (process) => {
      this.#process = process;
    });
    page.on("crashed", () => {
      if (this.#isClosed) return;
      log("the engine has ended");
      this.#lost();
      // where all of Chromium died there is nothing to reload: the desktop brings the page back
      page.reload().catch((error: unknown) => {
        log(`the engine cannot be loaded yet: ${String(error)}`);
      });
    });
  }

  /** Packets come only while somebody takes them. */
  expectPackets(on: boolean): void {
    this.#due.packets = on ? performance.now() + this.#loading : Infinity;
    this.#soundDue = Infinity;
  }

  get #isTaken(): boolean {
    return this.#due.packets !== Infinity;
  }

  heard(sign: Sign): void {
    if (this.#due[sign] !== Infinity) this.#due[sign] = performance.now() + MOST[sign];
    if (sign === "figures") {
      this.#isNew = false;
      this.#hasWorked = true;
      this.#worksSince ??= performance.now();
      this.#tell("works");
      this.#loading = LOADING;
    } else {
      this.#isLineNew = false;
      if (!this.#isTaken) return; // the last ones are on their way still: no sound need follow them
      this.#soundDue = Math.min(this.#soundDue, performance.now() + this.#soundless);
    }
  }

  heardSound(): void {
    this.#soundless = SOUNDLESS;
    if (this.#isTaken) this.#soundDue = performance.now() + SOUNDLESS;
  }

  /** It has ended, or there was none: the next one has time to load. */
  gone(): void {
    this.#process = undefined;
    this.#isNew = true;
    this.#rested = 0;
    const due = performance.now() + this.#loading;
    this.#due.figures = due;
    if (this.#isTaken) this.#due.packets = due;
    this.#soundDue = Infinity; // the next engine's first picture asks for it
  }

  #lost(): void {
    const now = performance.now();
    if (now - (this.#worksSince ?? now) > PROVEN) this.#losses.count = 0;
    if (this.#losses.count++ === 0) this.#losses.since = now;
    this.#worksSince = undefined;
    if (this.#state === "works") this.#tell("awaited");
    this.gone();
  }

  #tell(state: EngineState): void {
    if (state === this.#state) return;
    this.#state = state;
    this.#options.log(`the engine: ${state}`);
    this.#options.onState(state);
  }

  /** Ends its process; "crashed" follows, and with it the next engine. */
  async kill(): Promise<void> {
    const known = this.#process;
    if (known === undefined) this.#lost();
    else this.gone();
    try {
      if (known === undefined) await this.#page?.open();
      else process.kill(known, "SIGKILL");
    } catch (error) {
      this.#options.log(`the engine cannot be replaced yet: ${String(error)}`);
    }
  }

  /** What happens to the engine from now on concerns nobody. */
  close(): void {
    this.#isClosed = true;
    this.#endWatch();
  }

  /** Once the outputs have their end: a camera's light must not outlast the program's windows. */
  end(): void {
    this.#page?.close();
  }

  #look(missed: number): void {
    const { desktop, log } = this.#options;
    this.#due.packets += missed;
    this.#due.figures += missed;
    this.#soundDue += missed;
    const now = performance.now();
    const { count, since } = this.#losses;
    if (this.#isNew && count > 1 && now - since > REPLACED_WITHIN)
      this.#tell(this.#hasWorked ? "works no more" : "never worked");
    // who rests all the time is not held up by others, however busy the machine is
    const isLate = this.#isNew || now > this.#due.packets - MOST.packets + LATE;
    const rests = isLate && this.#process !== undefined && isResting(this.#process);
    this.#rested = rests ? this.#rested + LOOK_EVERY : 0;
    if (this.#isNew && this.#rested >= (STILL * this.#loading) / LOADING) {
      this.#replace("the engine hangs while it loads");
      return;
    }
    if (!this.#isNew && this.#rested >= MOST.packets) this.#due.packets = now;
    if (now >= this.#soundDue) this.#mendSound(now);
    const isFlowing = this.#isTaken && now < this.#due.packets;
    const figuresDue = this.#due.figures + (isFlowing ? FLOWING : 0);
    if (now < this.#due.packets && now < figuresDue) return;
    const last = (sign: Sign) => this.#due[sign] - MOST[sign];
    if (!this.#isLineNew && last("figures") - last("packets") > AFTERWARDS) {
      this.#isLineNew = true; // where that does not help the engine is to blame after all
      log("the engine lives, but its packets do not come: its line is made anew");
      this.#due.packets = now + MOST.packets;
      desktop.restartNetwork();
      return;
    }
    this.#replace("the engine does not answer");
  }

  #replace(why: string): void {
    this.#options.log(why);
    this.#loading *= 2;
    void this.kill();
  }

  #mendSound(now: number): void {
    const { log, onSilence } = this.#options;
    if (now > this.#due.packets - MOST.packets + SOUNDLESS / 2) return; // no pictures either
    const isNews = this.#soundless === SOUNDLESS;
    const isSecond = this.#soundless === 2 * SOUNDLESS;
    this.#soundless = Math.min(LONGEST_SOUNDLESS, 2 * this.#soundless);
    this.#soundDue = now + this.#soundless;
    log(`the engine sends no sound: ${isSecond ? "the next one may" : "it is mixed anew"}`);
    if (isSecond) void this.kill();
    else onSilence(isNews);
  }
}
