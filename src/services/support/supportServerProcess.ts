import { type ChildProcess, spawn } from "node:child_process";

import type { Logger } from "#common/logger.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import {
  type ChildMessage,
  ChildMessageType,
  EnvelopeType,
  type FileReport,
  type FirstWords,
  type MainMessage,
  parseEnvelope,
  sendToProcess,
} from "#services/support/protocol.ts";

/**
 * The process beside this one that serves downloads, gathers logs and watches over the program. It is
 * started again when it dies, and ends with this process.
 */
export interface SupportOptions {
  /** The script that it runs. */
  script: string;
  /** Its name in the list of processes: by it a later start finds one that was left behind. */
  name: string;
  firstWords: FirstWords;
  localStore: LocalStore;
  log: Logger;
  /** Its server takes requests. Returns what ends with it. */
  successCb(port: number): () => void;
  beforeRestart(): void;
  onFileReports(reports: readonly FileReport[]): void;
}

const RESTART_AFTER = 1000;
/** One that has ended so often, each time soon after its start, is given a longer rest. */
const DEATHS = { most: 5, soon: 10_000, rest: 60_000 };

export class SupportServerProcess {
  readonly #options: SupportOptions;
  #child: ChildProcess | undefined;
  #cancel: (() => void) | undefined;
  #restart: NodeJS.Timeout | undefined;
  #deaths = 0;
  /** From the first start until the program begins to end. */
  #mainProcessIsRunning = false;

  constructor(options: SupportOptions) {
    this.#options = options;
  }

  get isRunning(): boolean {
    return this.#child !== undefined;
  }

  /** Never a second one. */
  start(): void {
    if (this.#child) return;
    const { log, localStore } = this.#options;
    log.info("==== startSupportServer ====");
    this.#mainProcessIsRunning = true;
    const child = this.#spawn();
    this.#child = child;
    const begun = Date.now();
    child.on("message", (message) => this.#hear(message));
    child.once("error", (error) => {
      log.error("[support child is error]: ", error.message);
      this.#ended(child, begun); // one that could not be started has no exit
    });
    child.once("exit", (code, signal) => {
      log.info(`[support child is exit]: ${code}, signal: ${signal}`);
      this.#ended(child, code === 0 ? undefined : begun);
    });
    if (child.pid === undefined) return;
    localStore.set(StoreKey.UTILITY_PROCESS_PID, child.pid);
    log.info("[support child pid] ", child.pid);
  }

  send(message: MainMessage, done?: (error: Error | null) => void): void {
    sendToProcess(message, this.#child, done);
  }

  /** The program begins to end: from now on nobody starts it again. */
  leave(): void {
    this.#mainProcessIsRunning = false;
    clearTimeout(this.#restart);
  }

  /** Tells it to end, which it does after an upload that is under way. False when it cannot be told. */
  stop(): boolean {
    this.leave();
    if (!this.#child) return true;
    const { log } = this.#options;
    log.info("==== kill Support Server ====");
    const result = this.#child.kill();
    log.info("kill Support Server result: ", result);
    return result;
  }

  #spawn(): ChildProcess {
    const { script, name, firstWords, localStore } = this.#options;
    const text = (key: SettingKey) => textOf(localStore.get(key));
    const child = spawn(process.execPath, [script], {
      argv0: name,
      detached: true,
      stdio: ["ignore", "ignore", "ignore", "ipc"],
      // nothing of this process's own: what it holds is nobody's business
      env: {
        IS_APP_PACKAGE: "0",
        APP_DATA_PATH: text(StoreKey.APP_USER_DATA_HOME),
        APP_PLATFORM: text(StoreKey.APP_PLATFORM),
        APP_VERSION: text(StoreKey.APP_VERSION),
        LOGIN_ID: text(StoreKey.LOGIN_ID),
        LOGIN_NAME: text(StoreKey.LOGIN_NAME),
        IS_QST_NET: text(StoreKey.IS_QST_NET),
        ENV_PRE: text(StoreKey.LIVE_ANCHOR_ENV),
        IS_MAIN_STR: text(StoreKey.HOT_STREAM_IS_MAIN_STR),
        APP_NAME: text(StoreKey.APP_NAME),
        APP_HOME: text(StoreKey.APP_HOME),
        YQSDK_DIR: "",
      },
    });
    child.unref();
    child.channel?.unref();
    child.send(firstWords, () => {}); // one that could not be started says so itself
    return child;
  }

  #hear(received: unknown): void {
    const { log, localStore, successCb, onFileReports } = this.#options;
    const envelope = parseEnvelope<ChildMessage>(received);
    if (!envelope) {
      log.error("[support]a message that cannot be read", typeof received);
      return;
    }
    if (envelope.type === EnvelopeType.TEXT) {
      log.info(`[SSO]: ${envelope.data}`);
      return;
    }
    const message = envelope.data;
    if (message.type === ChildMessageType.EVENT_START_DOWNLOAD_FILE_CB) onFileReports(message.data);
    if (message.type !== ChildMessageType.INIT_PORT) return;
    const { port } = message.data;
    log.info(`[SupportServerSchema ${message.type}] port: ${port}`);
    if (!port) return;
    localStore.set(StoreKey.SUPPORT_SERVER_PORT, port);
    this.#cancel?.();
    this.#cancel = successCb(port);
  }

  /** `begun`: when it was started, for one that did not end in order. */
  #ended(child: ChildProcess, begun: number | undefined): void {
    if (this.#child !== child) return;
    const { log, localStore, beforeRestart } = this.#options;
    this.#child = undefined;
    localStore.delete(StoreKey.SUPPORT_SERVER_PORT);
    this.#cancel?.();
    this.#cancel = undefined;
    if (begun === undefined || !this.#mainProcessIsRunning) return;
    this.#deaths = Date.now() - begun < DEATHS.soon ? this.#deaths + 1 : 1;
    log.info("==== restart Support Server ====", this.#deaths);
    this.#restart = setTimeout(
      () => {
        beforeRestart();
        this.start();
      },
      this.#deaths > DEATHS.most ? DEATHS.rest : RESTART_AFTER,
    );
    this.#restart.unref();
  }
}
