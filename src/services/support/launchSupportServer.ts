import type { DownloadTaskMessage } from "#common/downloadTask.ts";
import type { Logger } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import type { DesktopWindow, Requests } from "#platform/desktop/main/contract.ts";
import { makeKey, withKey } from "#platform/system/startKey.ts";
import { MainDownLoadTaskHandle } from "#services/support/downloadTasks.ts";
import { ModuleStock } from "#services/support/moduleStock.ts";
import { type LogUpload, MainMessageType } from "#services/support/protocol.ts";
import { SupportServerProcess } from "#services/support/supportServerProcess.ts";
import { HealthProcessType, askSupport, startHealthReport } from "#telemetry/healthReport.ts";

/** The support process as the rest of the main process sees it. It runs only when the service wishes it. */
export interface Support {
  start(): void;
  /** What a page wants of its downloads. */
  hearDownloadTask(message: DownloadTaskMessage, page: DesktopWindow | undefined): void;
  /** The program begins to end: nobody watches it any more, and nobody starts the support process again. */
  leave(): void;
  /** Whether it could be told to end. */
  stop(): boolean;
  isRunning(): boolean;
  askForCrashReport(): void;
  uploadLogs(upload: LogUpload): void;
  /** The login has changed. */
  syncCookie(): void;
}

export interface SupportSurroundings {
  requests: Requests;
  localStore: LocalStore;
  downloaderStore: Stores["downloaderStore"];
  log: Logger;
  script: string;
  name: string;
  pageOrigin: string;
  tellWorkbench(message: DownloadTaskMessage): void;
}

export function launchSupportServer(around: SupportSurroundings): Support {
  const { requests, localStore, log, script, name, pageOrigin } = around;
  const downloads = new MainDownLoadTaskHandle({
    send: (message, done) => supportServer.send(message, done),
    tell: around.tellWorkbench,
    store: around.downloaderStore,
    log,
  });
  const key = makeKey();
  const headers = withKey(key);
  const port = () => localStore.get(StoreKey.SUPPORT_SERVER_PORT);
  const modules = new ModuleStock({
    userData: textOf(localStore.get(StoreKey.APP_USER_DATA_HOME)),
    port,
    headers,
    log,
  });
  requests.setStock(modules);
  const syncCookie = () => {
    const cookies = localStore.get(StoreKey.LOGIN_COOKIE);
    if (!cookies || !port()) return; // it gets them when it is there
    const query = { COOKIE: cookies.map((cookie) => `; ${cookie.name}=${cookie.value}`).join("") };
    askSupport({ port: port(), path: "/sync-cookie", query, headers }).catch((error: Error) =>
      log.info("[syncSupportCookie error]", error.message),
    );
  };
  const supportServer = new SupportServerProcess({
    script,
    name,
    firstWords: { settings, pageOrigin, key },
    localStore,
    log,
    successCb(current) {
      requests.setRule("support process", { hosts: [`localhost:${current}`], headers });
      downloads.serve();
      syncCookie();
      void modules.fetchMissing();
      return startHealthReport({
        type: HealthProcessType.MAIN,
        pid: process.pid,
        port,
        log,
        headers,
      });
    },
    beforeRestart: () => downloads.stopAllTask(),
    onFileReports: (reports) => downloads.hear(reports),
  });

  return {
    hearDownloadTask: (message, page) => downloads.hearPage(message, page),
    start: () => supportServer.start(),
    leave() {
      supportServer.leave();
      const query = { type: "all" };
      if (port())
        askSupport({ port: port(), path: "/healthReport", query, method: "DELETE", headers }).catch(
          (error: Error) => log.info("[healthReportPreDestory error]", error.message),
        );
    },
    stop: () => supportServer.stop(),
    isRunning: () => supportServer.isRunning,
    uploadLogs: (data) =>
      supportServer.send({ type: MainMessageType.START_UPLOAD_LOCAL_LOG, data }, (error) => {
        if (error) log.info("[log collector]startLogCollector fail", error);
      }),
    askForCrashReport() {
      if (supportServer.isRunning) supportServer.send({ type: MainMessageType.EVENT_CRASH_REPORT });
    },
    syncCookie,
  };
}
