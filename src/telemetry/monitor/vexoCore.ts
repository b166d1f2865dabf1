import { settings } from "#common/settings.ts";
import { generateRandomId } from "#telemetry/monitor/ids.ts";
import { transformLogParam } from "#telemetry/monitor/logMap.ts";
import { getCommonInfo, getPageMetaConfig, type PageConfig } from "#telemetry/monitor/pageInfo.ts";
import { processError } from "#telemetry/monitor/processError.ts";
import { positionPair } from "#telemetry/pageAnalytics.ts";

declare const console: { warn(...data: unknown[]): void };
declare function setTimeout(callback: () => void, delay: number): { unref?: () => void };

export type LogRecord = Record<string, unknown>;
/** What it returns undoes it. */
export type MonitorPlugin = (core: VexoCore, options: unknown) => unknown;
/** An operation's name and its arguments. */
export type PipeCall = readonly [name: string, ...given: unknown[]];

export interface MonitorConfig extends PageConfig {
  pid?: string;
  uid?: string;
  username?: string;
  /** "prod" when absent. */
  env?: string;
  version?: string;
  grey?: string;
  pvId?: number;
  sid?: number;
  /** A record without them waits `silentThreshold` seconds at most, counted from the start. */
  requiredFields?: readonly string[];
  silentThreshold?: number;
  /** The share of records that is sent, from 0 to 1. */
  sampling?: number;
  enableSend?: boolean;
  plugins?: (readonly [MonitorPlugin, unknown])[];
  /** Another host than the settings' own. */
  tallyxUrl?: string;
  /** Dimensions `c1` to `c10` and whatever else a caller sets. */
  [field: string]: unknown;
}

type Operation = (...given: never[]) => unknown;
type Hook = (...given: unknown[]) => unknown;
interface Hooked {
  (...given: unknown[]): unknown;
  beforeHooks: Hook[];
  afterHooks: Hook[];
}

const loadedAt = Date.now();
const FLUSH_AFTER = 5;
const NOT_HOOKED = ["constructor", "wrapperHooksFunc", "addPlugin", "executeHooks", "install"];
const DIMENSION = /^c[1-9]0?$/;

/**
 * Collects errors, page views and forwarded log lines for the service's monitor. An entry gives it
 * `send` and `getUidFromCookie`; what `before("send", ...)` registers may change each record on its
 * way. It never fails its caller.
 */
export class VexoCore {
  config: MonitorConfig;
  readonly queue: LogRecord[] = [];
  readonly requiredFieldQueue: LogRecord[] = [];
  pluginsToUninstall: unknown[] = [];
  readonly pipe: PipeCall | readonly PipeCall[];

  constructor(config: MonitorConfig = {}, pipe: PipeCall | readonly PipeCall[] = []) {
    this.config = { requiredFields: [], sampling: 1, ...getPageMetaConfig(), ...config };
    this.pipe = pipe;
    const flush = () => this.sendRequiredFields();
    setTimeout(flush, (this.config.silentThreshold ?? FLUSH_AFTER) * 1000).unref?.();
  }

  // given by the entry

  send(_record: LogRecord): void {
    console.warn("[VEXO WARN]没有对应的发送方法");
  }

  getUidFromCookie(): string {
    return "";
  }

  // what callers tell

  logError(error?: unknown, extra?: unknown): void {
    const more = typeof extra === "object" ? extra : {};
    this.#tell("error", () => ({ ...processError(error), ...more }));
  }

  logPv(data?: LogRecord): void {
    const { changePage, ...record } = data ?? {};
    if (changePage !== false) this.generatePvId();
    this.#tell("pv", () => record);
  }

  logApi(data: LogRecord): void {
    this.#tell("api", () => {
      data["api"] ??= data["url"];
      data["requestType"] ??= "xhr";
      return data;
    });
  }

  logCustom(data: LogRecord): void {
    this.#tell("custom", () => ({ ...data }));
  }

  logPerf = (data: LogRecord): void => this.#tell("perf", () => data);
  logEvent = (data: LogRecord): void => this.#tell("event", () => data);
  logSpeed = (data: LogRecord): void => this.#tell("speed", () => data);
  logCalc = (data: LogRecord): void => this.#tell("calc", () => data);
  logForm = (data: LogRecord): void => this.#tell("form", () => data);
  logBlankScreen = (data: LogRecord): void => this.#tell("blankScreen", () => data);

  #tell(type: string, record: () => LogRecord): void {
    try {
      this.log(transformLogParam(type, record()));
    } catch {
      // what tells of errors must not make any
    }
  }

  // the way of a record

  log(record: LogRecord): void {
    if (typeof record !== "object" || record === null) {
      console.warn("data类型需要object");
      return;
    }
    if (this.config.enableSend === false) return;
    const own = record["sampling"];
    const rate = typeof own === "number" && own < 1 ? own : (this.config.sampling ?? 1);
    if (Math.random() > rate) return;
    record["times"] = rate > 0 && rate < 1 ? Math.trunc(1 / rate) : 1;
    this.queue.push(record);
    this.sendAll();
  }

  sendAll(): void {
    for (let record = this.queue.pop(); record; record = this.queue.pop()) {
      const built = this.processSendData(record);
      this.filterRequiredFields(record);
      if (this.checkRequiredFields(record)) this.send(built);
      else this.requiredFieldQueue.push(record);
    }
  }

  /** With a change of the configuration: those that lacked it. Without one: all, as they are. */
  sendRequiredFields(change?: MonitorConfig): void {
    for (const record of this.requiredFieldQueue.splice(0).toReversed()) {
      for (const field of this.config.requiredFields ?? [])
        if (change && field in change) record[field] = change[field];
      if (!change || this.checkRequiredFields(record)) this.send(this.processSendData(record));
      else this.requiredFieldQueue.unshift(record);
    }
  }

  checkRequiredFields(record: LogRecord): boolean {
    return (this.config.requiredFields ?? []).every((field) => Boolean(record[field]));
  }

  /** Lays the configuration's values of the required fields over the record. */
  filterRequiredFields(record: LogRecord): void {
    for (const field of this.config.requiredFields ?? []) record[field] = this.config[field];
  }

  processSendData(record: LogRecord): LogRecord {
    if (this.config.pvId === undefined) this.generatePvId();
    if (this.config.sid === undefined) this.generateSid();
    if (this.config.uid === undefined) this.generateUid();
    const { config } = this;
    const [kpt_a = "", kpt_b = ""] = positionPair() ?? [];
    const { userAgent = "" } =
      (globalThis as { navigator?: { userAgent?: string } }).navigator ?? {};
    const built = {
      ...getCommonInfo(config),
      pid: config.pid,
      ua: userAgent,
      uid: config.uid,
      username: config.username,
      kpt_a,
      kpt_b,
      pv_id: config.pvId,
      sid: config.sid,
      env: config.env ?? "prod",
      version: config.version,
      grey: config.grey,
      delay: Number(((Date.now() - loadedAt) / 1000).toFixed(2)),
      ...Object.fromEntries(Object.entries(config).filter(([key]) => DIMENSION.test(key))),
      ...record,
    };
    return Object.fromEntries(Object.entries(built).map(([key, value]) => [key, value ?? ""]));
  }

  // configuration

  setConfig(change: MonitorConfig): void {
    Object.assign(this.config, change);
    this.sendRequiredFields(change);
  }

  getConfig(): MonitorConfig;
  getConfig(key: string | readonly string[]): unknown;
  getConfig(key?: string | readonly string[]): unknown {
    if (key === undefined) return this.config;
    if (typeof key === "string") return this.config[key];
    return Object.fromEntries(key.map((each) => [each, this.config[each]]));
  }

  generatePvId(): number {
    const pvId = generateRandomId();
    this.setConfig({ pvId });
    return pvId;
  }

  generateSid(): number {
    const sid = generateRandomId();
    this.setConfig({ sid });
    return sid;
  }

  generateUid(): string {
    const uid = this.getUidFromCookie() || "";
    this.setConfig({ uid });
    return uid;
  }

  // hooks and plugins

  /** From here on hooks can be registered; plugins start, then the calls that were handed in. */
  install(): void {
    const operations = this as unknown as Record<string, unknown>;
    // what the entry has given stands in both
    const names = new Set([
      ...Object.getOwnPropertyNames(VexoCore.prototype),
      ...Object.keys(this),
    ]);
    for (const name of names)
      if (typeof operations[name] === "function" && !NOT_HOOKED.includes(name))
        operations[name] = this.wrapperHooksFunc(operations[name] as Operation);
    this.pluginsToUninstall = (this.config.plugins ?? []).map(([plugin, options]) =>
      this.addPlugin(plugin, options),
    );
    if (this.pipe.length > 0) this.sendPipe();
  }

  uninstall(): void {
    for (const undo of this.pluginsToUninstall.flat(Infinity))
      try {
        if (typeof undo === "function") (undo as (core: VexoCore) => void)(this);
      } catch (error) {
        console.warn("[VEXO WARN]SDK卸载错误", error);
      }
    this.pluginsToUninstall = [];
  }

  addPlugin(plugin: MonitorPlugin, options: unknown = {}): unknown {
    return plugin(this, options);
  }

  /** `hook` runs first, with the same arguments. */
  before(operation: string | Operation, hook: Hook): void {
    this.#hooked(operation)?.beforeHooks.push(hook);
  }

  /** `hook` runs afterwards, with the arguments and the result. */
  after(operation: string | Operation, hook: Hook): void {
    this.#hooked(operation)?.afterHooks.push(hook);
  }

  #hooked(operation: string | Operation): Hooked | undefined {
    const operations = this as unknown as Record<string, unknown>;
    const found = typeof operation === "string" ? operations[operation] : operation;
    if (typeof found === "function" && "beforeHooks" in found) return found as unknown as Hooked;
    console.warn("currentFunc不是Core的方法");
    return undefined;
  }

  wrapperHooksFunc(operation: Operation): Hooked {
    const run = operation.bind(this) as Hook;
    const hooked: Hooked = Object.assign(
      (...given: unknown[]) => {
        const changed = this.executeHooks(hooked.beforeHooks, ...given);
        const result = hooked.beforeHooks.length > 0 ? run(...given, changed) : run(...given);
        this.executeHooks(hooked.afterHooks, ...given, result);
        return result;
      },
      { beforeHooks: [], afterHooks: [] },
    );
    return hooked;
  }

  /** The last hook's result. */
  executeHooks(hooks: readonly Hook[], ...given: unknown[]): unknown {
    let result: unknown;
    for (const hook of hooks) result = hook(...given);
    return result;
  }

  sendPipe(): void {
    const calls = typeof this.pipe[0] === "string" ? [this.pipe as PipeCall] : this.pipe;
    const operations = this as unknown as Record<string, unknown>;
    try {
      for (const [name, ...given] of calls as readonly PipeCall[]) {
        const operation = operations[name];
        if (typeof operation === "function") (operation as Hook)(...given);
      }
    } catch (error) {
      console.warn("[VEXO WARN]sendPipe错误：", error);
    }
  }
}

/** Where a record of that type goes. */
export function getSendInfo(type: unknown, host?: string) {
  const TALLYX_LOGKEY = type === "perf" ? "/vexo.1.2" : "/vexo.1.1";
  const address = host ? `https://${host}` : settings.errorTrackerAddress;
  return { TALLYX_LOGKEY, TALLYX_URL: address + TALLYX_LOGKEY };
}

const LONGEST_VALUE = 512;

/** A record as a query. Encoded twice its values stay whole, else each is cut. */
export function toQueryParams(record: LogRecord, encodesTwice = false): string {
  const valueText = (value: unknown) =>
    encodesTwice
      ? encodeURIComponent(encodeURIComponent(String(value)))
      : encodeURIComponent(String(value).slice(0, LONGEST_VALUE));
  return Object.entries(record)
    .map(([key, value]) => `${encodeURIComponent(key)}=${valueText(value)}`)
    .join("&");
}
