import { isEqual, isPlainObject, throttle } from "lodash-es";

import {
  type Fields,
  normalizeFields,
  payloadsOf,
  payloadText,
  sentConfiguration,
} from "#telemetry/tracker/payload.ts";

/** Pages and Node have them alike. */
declare const console: { log(...data: unknown[]): void; warn(...data: unknown[]): void };
declare function setTimeout(callback: () => void, delay: number): unknown;
declare function clearTimeout(timer: unknown): void;

export interface LogOptions {
  /** False sends the record alone and at once. */
  combo?: boolean;
}

/** Made once for each tracker; what it returns is its instance. */
export type Plugin<Instance = unknown, Options = unknown> = (
  core: OqtCore,
  options?: Options,
) => Instance;

/** A plugin, or one with its options. */
export type PluginItem = Plugin<unknown, never> | readonly [Plugin<unknown, never>, unknown];

type Configuration = Record<string, unknown>;
type ConfigListener = (change: Fields, config: Fields) => void;

const MOST_HELD = 1000;
const MERGED_WITHIN = 500;
const LONGEST_PAYLOAD = 30_000;

/**
 * The experience tracker of one process. It collects records, holds them while `pid` or another
 * required part of its configuration is missing, and hands those of half a second to `send` as one
 * text. The two flavours, for pages and for processes, know how it travels.
 */
export abstract class OqtCore {
  readonly config: Configuration;
  /** Records that wait for the others of this half second, oldest first. */
  #queue: Fields[] = [];
  #heldQueue: { record: Fields; combo: boolean | undefined }[] = [];
  readonly #plugins = new Map<unknown, unknown>();
  readonly #subscribers: ConfigListener[] = [];
  /** The timer that ends the half second; 0 without one. */
  #timeout: unknown = 0;

  constructor(options: Fields) {
    this.config = {
      sdk_version: "3.3.14",
      get pv_id() {
        return pageViewId();
      },
      set pv_id(id: string) {
        pageViewSlot.OQM_TRACKER_UNIQUE_PVID = id;
      },
      timezone_offset: new Date().getTimezoneOffset(),
    };
    Object.assign(this.config, options);
  }

  /** Delivers one payload. */
  abstract send(payload: string): void;

  log(type: string, data: Fields = {}, options: LogOptions = {}): void {
    if (!type) return;
    const whole = { ...data, ts: data["ts"] ?? Date.now(), type };
    if (this.config["debug"]) console.log("[OQT] log", type, whole);
    const record = normalizeFields(whole);
    if (this.#isReady) this.#take(record, options.combo);
    else if (this.#heldQueue.length < MOST_HELD)
      this.#heldQueue.push({ record, combo: options.combo });
  }

  setConfig(key: string, value: unknown): void;
  setConfig(change: Fields): void;
  setConfig(keyOrChange: string | Fields, value?: unknown): void {
    const change = typeof keyOrChange === "string" ? { [keyOrChange]: value } : keyOrChange;
    const isNew = !holds(this.config, change);
    if (this.#heldQueue.length > 0) {
      if (isNew) this.#apply(change);
      if (!this.#isReady) return;
      const held = this.#heldQueue;
      this.#heldQueue = [];
      for (const { record, combo } of held) this.#take(record, combo);
    } else if (isNew) {
      this.sendAll(); // what was logged before belongs to the old configuration
      this.#apply(change);
    }
  }

  getConfig(): Fields;
  getConfig(key: string): unknown;
  getConfig(key?: string): unknown {
    return key === undefined ? this.config : this.config[key];
  }

  /** Another page view begins. */
  updatePVID(): void {
    renewPageViewId();
  }

  /** A plugin's instance; each plugin is made once. */
  use<Instance, Options>(plugin: Plugin<Instance, Options>, options?: Options): Instance;
  use(list: readonly PluginItem[]): unknown[];
  use(plugin: Plugin | readonly PluginItem[], options?: unknown): unknown {
    if (typeof plugin !== "function")
      return plugin.map((item) =>
        typeof item === "function"
          ? this.use(item as Plugin)
          : this.use(item[0] as Plugin, item[1]),
      );
    if (!this.#plugins.has(plugin)) this.#plugins.set(plugin, plugin(this, options));
    return this.#plugins.get(plugin);
  }

  /** `fn` with the arguments that `hook` returns or completes with; with its own where it gives none. */
  before<Arguments extends unknown[], Result>(
    fn: (...args: Arguments) => Result,
    hook: (...args: Arguments) => unknown,
  ): (...args: Arguments) => Result | Promise<Result> {
    return (...args) => {
      const run = (given: unknown) => {
        if (!given) return fn(...args);
        return fn(...((Array.isArray(given) ? given : [given]) as Arguments));
      };
      const given = hook(...args);
      return given instanceof Promise ? given.then(run) : run(given);
    };
  }

  after<Arguments extends unknown[]>(
    fn: (...args: Arguments) => unknown,
    hook: (...args: Arguments) => unknown,
  ): (...args: Arguments) => void {
    return (...args) => {
      fn(...args);
      hook(...args);
    };
  }

  onConfigUpdated(callback: ConfigListener): void {
    this.#subscribers.push(callback);
  }

  /** Sends what waits now. */
  sendAll(): void {
    clearTimeout(this.#timeout);
    this.#timeout = 0;
    if (this.#queue.length === 0) return;
    const records = this.#queue;
    this.#queue = [];
    const limit = Number(this.config["maxUrlLength"] ?? LONGEST_PAYLOAD);
    const configuration = sentConfiguration(this.config);
    for (const payload of payloadsOf(configuration, records, limit, warnOfBroken))
      this.send(payload);
  }

  get #isReady(): boolean {
    const required = (this.config["requiredFields"] ?? []) as readonly string[];
    return ["pid", ...required].every((key) => this.config[key] !== undefined);
  }

  #take(record: Fields, combo: boolean | undefined): void {
    if (combo === false) {
      let payload: string;
      try {
        payload = payloadText(sentConfiguration(this.config), [record]);
      } catch (error) {
        warnOfBroken(error as Error, record);
        return;
      }
      this.send(payload);
      return;
    }
    this.#queue.push(record);
    const delay = Number(this.config["mergeRequestInterval"] ?? MERGED_WITHIN);
    this.#timeout ||= setTimeout(() => this.sendAll(), delay);
  }

  #apply(change: Fields): void {
    for (const [key, value] of Object.entries(change))
      this.config[key] = isPlainObject(value)
        ? { ...(this.config[key] as object | undefined), ...(value as object) }
        : value;
    for (const subscriber of this.#subscribers) subscriber(change, this.config);
  }
}

function warnOfBroken(error: Error, record: Fields): void {
  console.warn(`[OQT] 日志解析报错，埋点将被丢弃 => ${error.message}`, record);
}

/** Whether each key of the change has that value already, maps compared key by key. */
function holds(config: unknown, change: unknown): boolean {
  if (!isPlainObject(config) || !isPlainObject(change)) return isEqual(config, change);
  return Object.entries(change as Fields).every(([key, value]) =>
    holds((config as Fields)[key], value),
  );
}

// the id of the page view is one for all trackers of a process

const pageViewSlot = globalThis as { OQM_TRACKER_UNIQUE_PVID?: string };
const LETTERS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXTZabcdefghiklmnopqrstuvwxyz";
const ID_LENGTH = 20;

function pageViewId(): string {
  pageViewSlot.OQM_TRACKER_UNIQUE_PVID ??= newPageViewId();
  return pageViewSlot.OQM_TRACKER_UNIQUE_PVID;
}

const renewPageViewId = throttle(
  () => {
    pageViewSlot.OQM_TRACKER_UNIQUE_PVID = newPageViewId();
  },
  200,
  { trailing: false },
);

const letter = () => LETTERS[Math.floor(Math.random() * LETTERS.length)];

function newPageViewId(): string {
  return Array.from({ length: ID_LENGTH }, letter).join("");
}
