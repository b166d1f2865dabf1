import { spawn } from "node:child_process";
import { accessSync, constants } from "node:fs";
import type { Socket } from "node:net";
import { join } from "node:path";

import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { freePort } from "#platform/system/freePort.ts";
import { makeKey, withKey } from "#platform/system/startKey.ts";
import { CrashOutbox, type CrashReport, errorWords } from "#services/crash/crashOutbox.ts";

/**
 * Tells the service of crashes. A relay of its own process takes the reports, adds the dumps and sends
 * them: it outlives the main process, and reports that one's end too.
 */
export interface CrashReporterOptions {
  script: string;
  /** Its name in the list of processes. */
  name: string;
  folders: { logs: string; crashLogs: string };
  localStore: LocalStore;
  log: Logger;
}

/** The relay's environment holds the key for who speaks to it: arguments can be read by every user. */
export const RELAY_KEY = "WORKBENCH_RELAY_KEY";

/** The relay's one argument. */
export interface RelayConfig extends ReturnType<typeof startOptions> {
  realSubmitURL: string;
  host: string;
  port: number;
}

const FIRST_PORT = 8101;
const DIE_TOGETHER = 300;
/** An error that comes again and again is told so often. */
const MOST_ERRORS = 10;

export class CrashReporter {
  readonly #options: CrashReporterOptions;
  readonly #outbox: CrashOutbox;
  #relay: string | undefined;
  #extra: Readonly<Record<string, string>> = {};
  readonly #key = makeKey();
  #pid: number | undefined;
  #errors = 0;
  #crashedPages: string[] = [];

  constructor(options: CrashReporterOptions) {
    this.#options = options;
    this.#outbox = new CrashOutbox(join(options.folders.crashLogs, "reports"));
    for (const event of ["uncaughtException", "unhandledRejection"] as const)
      process.on(event, (error) => this.#reportError(event, error));
  }

  /** The relay's process id. */
  async start(): Promise<string> {
    const { script, name, localStore } = this.#options;
    const host = process.env["ROSTREL_CRASH_HOST"] || "127.0.0.1";
    const first = Number(process.env["ROSTREL_CRASH_PORT"]) || FIRST_PORT;
    const port = await freePort(first, [host]);
    if (port !== first) this.#options.log.info("Not the default port:", first);
    const options = this.#startOptions;
    const config: RelayConfig = { ...options, realSubmitURL: options.submitURL, host, port };
    try {
      accessSync(script, constants.R_OK);
    } catch {
      throw new Error(`没有找到 crash-reporter: ${script}`);
    }
    const inspect = process.env["CRASH_INSPECT"];
    const words = [...(inspect ? [`--inspect=${inspect}`] : []), script, JSON.stringify(config)];
    const child = spawn(process.execPath, words, {
      argv0: name,
      detached: true,
      stdio: ["pipe", "ignore", "ignore"], // the pipe's end tells of this process's
      env: { [RELAY_KEY]: this.#key, ...(inspect && { ROSTREL_CRASH_LOGGER_VERBOSE: "1" }) },
    });
    await new Promise((resolve, reject) => {
      child.once("spawn", resolve).once("error", reject);
    });
    child.unref();
    (child.stdin as Socket).unref();
    this.#pid = child.pid;
    this.#relay = `http://${host}:${port}`;
    const pid = String(child.pid);
    localStore.set(StoreKey.CRASH_PROCESS_PID, pid);
    return pid;
  }

  /** Completes when it is sure to be sent, now or later. */
  async report(report: CrashReport): Promise<void> {
    try {
      await this.#tell("/crash", report);
    } catch {
      await this.#outbox.add({ ...this.#startOptions.globalExtra, ...report });
    }
  }

  /** Windows whose pages share a process die together: that is one crash. */
  reportPage(page: string, { reason, exitCode }: { reason: string; exitCode: number }): void {
    if (this.#crashedPages.push(page) > 1) return;
    setTimeout(() => {
      const pages = this.#crashedPages.splice(0).join(" ");
      this.report({ process: "renderer", reason, exitCode, pages }).catch((error: unknown) =>
        this.#options.log.error("[crash-reporter]a crash is not reported", error),
      );
    }, DIE_TOGETHER);
  }

  /** Laid over those of every later report. */
  addExtraParameters(fields: Readonly<Record<string, string>>): void {
    this.#extra = { ...this.#extra, ...fields };
    if (!this.#relay) return; // it will begin with them
    this.#tell("/parameters", fields).catch((error: unknown) =>
      this.#options.log.info("[crash-reporter]addExtraParameters", error),
    );
  }

  /** The program ends in order: nobody reports that. */
  stop(): void {
    const { log } = this.#options;
    if (this.#pid === undefined) return;
    try {
      process.kill(this.#pid, "SIGKILL"); // it would tell of this process's end
      log.info("[WindowManager]kill crash reporter pid succ");
    } catch (error) {
      log.info("[WindowManager]kill crash reporter pid fail", error);
    }
    this.#pid = undefined;
  }

  get #startOptions() {
    const options = startOptions(this.#options);
    return { ...options, globalExtra: { ...options.globalExtra, ...this.#extra } };
  }

  async #tell(path: string, content: object): Promise<void> {
    if (!this.#relay) throw new Error("there is no relay");
    const answer = await fetch(this.#relay + path, {
      method: "POST",
      headers: { "Content-Type": "application/json", ...withKey(this.#key) },
      body: JSON.stringify(content),
    });
    if (!answer.ok) throw new Error(`the relay answered with ${answer.status}`);
  }

  #reportError(reason: string, error: unknown): void {
    if (++this.#errors > MOST_ERRORS) return;
    this.report({ process: "main", reason, ...errorWords(error) }).catch(() => {}); // the next one would follow
  }
}

function startOptions({ folders, localStore }: CrashReporterOptions) {
  const isPre = isPreEnvironment(localStore);
  const text = (key: SettingKey) => textOf(localStore.get(key));
  const loginId = text(StoreKey.LOGIN_ID);
  const env = isPre ? "daily" : "prod";
  return {
    productName: "OrvessaLive",
    appCode: "com.quistal.orvessa.liveconsole",
    submitURL: `${isPre ? settings.crashPreAddress : settings.crashAddress}/api/open/crash/record`,
    relayURL: settings.minidumpAddress,
    globalExtra: {
      moxelId: settings.crashMonitorId,
      moxelEnv: env,
      moxelCode: "12",
      app_liveId: text(StoreKey.CURRENT_LIVE_ID),
      HIPrefix: `ovlive-crashreport-${loginId}`,
      USER_IDENTIFIER: loginId,
      userId: loginId,
      appKey: settings.clientAppKey,
      appName: "orvessa_live",
      appVersion: text(StoreKey.APP_VERSION),
      env,
      dmpPath: join(folders.crashLogs, "reports"),
      localCacheInfoPath: folders.logs,
    },
  };
}
