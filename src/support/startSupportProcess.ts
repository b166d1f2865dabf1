import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { settings } from "#common/settings.ts";
import { reachLocalhostNames } from "#platform/system/localhostNames.ts";
import { CACHE_FOLDER } from "#services/support/cachedFiles.ts";
import {
  ChildMessageType,
  type ChildMessage,
  EnvelopeType,
  type FirstWords,
  type MainMessage,
  MainMessageType,
  parseEnvelope,
  sendToProcess,
} from "#services/support/protocol.ts";
import { openCrashRecords } from "#support/crashRecords.ts";
import { DownloadCache } from "#support/downloadCache.ts";
import { DownLoadTaskManager } from "#support/downloadTaskManager.ts";
import { FilesizeCheck } from "#support/filesizeCheck.ts";
import { type ObjectStorageClient, openObjectStorage } from "#support/objectStorage.ts";
import { ProcessHealthHandle } from "#support/processHealth.ts";
import { openSupportLog } from "#support/supportLog.ts";
import { SupportLogCollector } from "#support/supportLogCollector.ts";
import { SupportServer } from "#support/supportServer.ts";
import { readSupportStore } from "#support/supportStore.ts";
import { openSupportTracker } from "#support/supportTracker.ts";
import { PatientSender } from "#telemetry/main/patientSender.ts";

/** An order sent right before the signal comes after it. */
const ORDERS_WITHIN = 100;
/** The last logs may take so long when the program ends. */
const LAST_WORK = 5000;

const tell = (message: ChildMessage | string) => sendToProcess(message, process);

/** Makes every part of the support process and hands each what it needs. */
export function startSupportProcess({ pageOrigin, key }: Omit<FirstWords, "settings">): void {
  reachLocalhostNames();
  const store = readSupportStore(process.env);
  const log = openSupportLog(store.dataFolder && join(store.dataFolder, "logs"), tell);
  log.info("=================== Init Start Support ===================");
  const crashRecords = openCrashRecords(store);
  for (const event of ["uncaughtException", "unhandledRejection"] as const)
    process.on(event, (error) => {
      log.info(`${event}: `, error);
      crashRecords.reportError(event, error);
    });

  const tracker = openSupportTracker(store);
  const usage = new PatientSender();
  tracker.sendEvent("support_process_start", { et: "OTHER" });

  const health = new ProcessHealthHandle({
    log,
    report(type, count) {
      tracker.sendEvent("support_healthy_process_emit_error", { et: "OTHER", c1: type, c2: count });
      const timeout = {
        event: "HeartbeatTimeout",
        user_id: store.loginId,
        user_name: store.loginName,
        process_name: type,
        time: Date.now(),
      };
      usage.send(settings.usageTrackerAddress, JSON.stringify(timeout));
    },
  });
  const downloads = new DownLoadTaskManager(
    (data) => tell({ type: ChildMessageType.EVENT_START_DOWNLOAD_FILE_CB, data }),
    log,
  );
  let storage: ObjectStorageClient | undefined;
  let isStorageOpening = false;
  const filesizeCheck = new FilesizeCheck({
    folder: store.dataFolder,
    storage: () => storage,
    isOpening: () => isStorageOpening,
    owner: () => store.loginId,
    report: (c1, c2, c3) => tracker.sendEvent("support_file_oversize", { et: "OTHER", c1, c2, c3 }),
    log,
  });
  const logCollector = new SupportLogCollector(store, log);
  const server = new SupportServer({
    pageOrigin,
    key,
    store,
    health,
    cache: new DownloadCache({
      folder: join(store.dataFolder, CACHE_FOLDER),
      log,
      onFallback: (c1, c2) => tracker.sendEvent("DOWNLOAD_FALLBACK", { et: "OTHER", c1, c2 }),
      onError: (c1, c2, c3) => tracker.sendEvent("DOWNLOAD_ERROR", { et: "OTHER", c1, c2, c3 }),
    }),
    onIdentity: () => tracker.setConfig({ uid: store.loginId, username: store.loginName }),
    onCookie() {
      isStorageOpening = true;
      openObjectStorage(store.cookie)
        .then((client) => {
          storage = client;
        })
        .catch((error: unknown) => log.info("[objectStorage]", error))
        .finally(() => {
          isStorageOpening = false;
        });
    },
    log,
  });
  void server.start().then((port) => {
    filesizeCheck.start(); // it waits for what this server is told
    if (port === undefined) return;
    log.info(`Server started on port ${port}.`);
    tell({ type: ChildMessageType.INIT_PORT, data: { port } });
  });
  crashRecords.start();

  process.on("message", (received) => {
    const envelope = parseEnvelope<MainMessage>(received);
    if (envelope?.type !== EnvelopeType.SCHEMA) {
      log.info("[support server message fail] is string");
      return;
    }
    const message = envelope.data;
    log.info("[support server message] type: ", message.type);
    switch (message.type) {
      case MainMessageType.EVENT_START_DOWNLOAD_FILE:
        downloads.startNewDownLoadFile(message.data.taskId, message.data.fileInfo);
        break;
      case MainMessageType.EVENT_STOP_DOWNLOAD_FILE:
        downloads.stopDownLoadFile(message.data.taskId, message.data.fileInfo);
        break;
      case MainMessageType.HEART_DOWNLOAD_FILES_STATE:
        downloads.heartbeatHandle(message.data.taskId, message.data.fileIdList);
        break;
      case MainMessageType.START_UPLOAD_LOCAL_LOG:
        logCollector.start(message.data);
        break;
      case MainMessageType.EVENT_CRASH_REPORT:
        crashRecords.start();
        break;
      default: // the others ask for nothing
    }
  });
  process.removeAllListeners("disconnect");
  process.once("disconnect", () => {
    log.info("Parent process has disconnected！！！");
    tracker.sendEvent("auto_exit_when_disconnect_with_parent", { et: "OTHER" });
    health.destory();
    filesizeCheck.destory();
    process.exit(0);
  });
  for (const signal of ["SIGTERM", "SIGINT"] as const)
    process.once(signal, async () => {
      log.info(`Received ${signal} signal.`);
      await sleep(ORDERS_WITHIN);
      await Promise.race([logCollector.finish(), sleep(LAST_WORK)]);
      process.exit(0);
    });
}
