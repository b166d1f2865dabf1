/*
 * Builds the main process in one function whose order follows who needs whom: stores, log and
 * monitoring, page server, desktop, services, windows, message handlers, the first window, and
 * last media and delayed work. Many callbacks name things that are declared or set further down,
 * such as `windows`, `findWindow`, `warn` and `media`; they work because they run later, so moving
 * a call forward can break them. The first window loads at once, but whether it may be shown hangs
 * on `mayShow`.
 */
import { mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

import { once } from "lodash-es";

import { ServiceEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import type { Logger } from "#common/logger.ts";
import { openStores } from "#common/openStores.ts";
import { seenSystem } from "#common/seenSystem.ts";
import { isMarketplaceDomain, settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { endSession } from "#gateway/main/cookieBridge.ts";
import { serveGateway } from "#gateway/main/gateway.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Chromium, ChromiumOptions } from "#platform/desktop/main/chromium.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import { startDesktop } from "#platform/desktop/main/desktop.ts";
import { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { type Media, startMedia } from "#platform/media/main/media.ts";
import { confirmVersion, isGivenUp } from "#platform/system/installedVersions.ts";
import { reachLocalhostNames } from "#platform/system/localhostNames.ts";
import { watchPowerEvents } from "#platform/system/powerEvents.ts";
import { markedName, processMark } from "#platform/system/processMark.ts";
import { CrashReporter } from "#services/crash/crashReporter.ts";
import { writeLocalCacheInfo } from "#services/localCacheInfo.ts";
import { LogCollector } from "#services/logs/logCollector.ts";
import { removeExpiredDirs } from "#services/logs/removeExpiredDirs.ts";
import { reportMainMemoryInfo } from "#services/performanceReport.ts";
import { ResourceDownloader } from "#services/resourceDownloader.ts";
import { RuntimeAssetsManager } from "#services/runtimeAssetsManager.ts";
import { launchSupportServer } from "#services/support/launchSupportServer.ts";
import { ClientUpdater } from "#services/update/clientUpdater.ts";
import { keepAccountsApart } from "#shell/accountValues.ts";
import { DeepLinks } from "#shell/deepLinks/deepLinks.ts";
import { registerScheme } from "#shell/deepLinks/registerScheme.ts";
import { createExit } from "#shell/exit.ts";
import { registerIpcHandlers } from "#shell/handlers/registerIpcHandlers.ts";
import { prepareRequests, restoreLoginCookies } from "#shell/marketplaceSession.ts";
import { IpcMainService } from "#shell/messages/ipcMainService.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import { startPageServer } from "#shell/pageServer/pageServer.ts";
import { sendWorkerScript, WORKER_SCRIPT } from "#shell/pageServer/workerScript.ts";
import { SealedValues } from "#shell/sealedValues.ts";
import { beginRun, noteEnd, noteOpenRoom } from "#shell/start/beginRun.ts";
import { findForcedUpdate } from "#shell/start/findForcedUpdate.ts";
import { type Folders, isDiskTrouble, processSigns } from "#shell/start/folders.ts";
import type { InstanceLock } from "#shell/start/instanceLock.ts";
import type { LocalService } from "#shell/start/localService.ts";
import { logMachine } from "#shell/start/logMachine.ts";
import { ownVersion } from "#shell/start/ownVersion.ts";
import { loadStartDocuments } from "#shell/start/startDocuments.ts";
import { tellHost } from "#shell/start/tellHost.ts";
import { EMPTY_PAGE, emptyPage, GROUND } from "#shell/windows/sketch.ts";
import { WindowManager } from "#shell/windows/windowManager.ts";
import { pageFolder } from "#shell/windows/windowTable.ts";
import { createErrorTracker } from "#telemetry/errorTracker.ts";
import { createVexoMonitor } from "#telemetry/main/createVexoMonitor.ts";
import { openLogFile } from "#telemetry/main/logFile.ts";
import { startMainLog } from "#telemetry/main/mainLogger.ts";
import { startMainMonitor } from "#telemetry/main/mainMonitor.ts";

/** What main.ts has begun already. */
export interface ProgramStart {
  startTime: number;
  folders: Folders;
  /**
   * Tells this run of later launches, and is handed to the exit as well.
   */
  lock: InstanceLock;
  /** Processes of an earlier run that had to be ended. */
  leftovers: readonly number[];
  chromium: Chromium;
  /** With what Chromium is started again when it dies. */
  chromiumOptions: ChromiumOptions;
  /**
   * Its `ready` holds back the question for a forced update, the start documents and the list of
   * runtime assets.
   */
  localService: LocalService;
}

const APP_NAME = "brivo";
/**
 * Milliseconds: one hour lies between two collections of the logs.
 */
const LOGS_EVERY = 3_600_000;
/**
 * Milliseconds: ten seconds after which work begins that would otherwise compete with the start.
 */
const START_IS_OVER = 10_000;
/**
 * Resolved against the running module, so a bare name lies beside it and `../renderer` beside its
 * folder.
 */
const built = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Makes every part of the main process, hands each what it needs, and opens the first window. */
export async function startProgram(start: ProgramStart): Promise<void> {
  const { startTime, folders, lock, localService } = start;
  reachLocalhostNames();
  for (const folder of [folders.downloads, folders.requestCache, folders.logs, folders.crashLogs])
    mkdirSync(folder, { recursive: true });

  // what lasts
  let report: Logger["error"] = console.error; // until the log stands
  // Stays unset until there are windows to warn in; a full disk before that is reported but not
  // shown.
  let warnHost: (() => void) | undefined;
  const sealed = new SealedValues(join(folders.data, "store.key"));
  // Looks up `report` and `warnHost` at each call, so the stores opened now reach the log and the
  // host as soon as both are there.
  const onProblem = (store: string, problem: string, error: unknown) => {
    report(`[Store]${store}: ${problem}`, error);
    if (isDiskTrouble(error)) warnHost?.();
  };
  const storeFiles = new StoreFiles({
    folder: folders.userData,
    sealed: { config: [StoreKey.LOGIN_COOKIE] },
    seal: sealed.seal,
    unseal: sealed.unseal,
    onProblem,
  });
  const stores = openStores(storeFiles.open);
  const { localStore } = stores;
  // Fills in the default just when nothing is stored, so a chosen environment survives the next
  // start.
  if (!localStore.get(StoreKey.LIVE_ANCHOR_ENV))
    localStore.set(StoreKey.LIVE_ANCHOR_ENV, ServiceEnvironment.ONLINE);
  const version = ownVersion();
  // The files of the accounts get a folder of their own but share the handling of problems with
  // the main stores.
  const accountFiles = new StoreFiles({ folder: join(folders.userData, "accounts"), onProblem });
  keepAccountsApart(storeFiles.open, accountFiles.open, (account) => noteOpenRoom(stores, account));
  beginRun(stores, storeFiles.open, {
    name: APP_NAME,
    version,
    home: folders.data,
    executable: built("main.js"),
    userDataFolder: folders.userData,
    downloadFolder: folders.downloads,
    tempFolder: folders.temp,
    startTime,
  });
  // The text is searched for in the whole command line, so it also counts inside a longer
  // argument.
  if (process.argv.join(" ").includes("--autotest")) localStore.set(StoreKey.APP_RUN_TEST, true);

  // who hears of it
  const mainErrorTracker = createErrorTracker(localStore, createVexoMonitor);
  const tracker = startMainMonitor(stores);
  const logFile = openLogFile(folders.logs, "main");
  const pageLogFile = openLogFile(folders.logs, "renderer");
  const log = startMainLog(logFile, mainErrorTracker, stores);
  // From here on trouble with the stores goes to the log and no longer to the console.
  report = log.error;
  const runtimeAssets = new RuntimeAssetsManager(localStore, log);
  // Derived from the data folder and put into the names of the helper processes below; media gets
  // it too.
  const mark = processMark(folders.data);
  const crashReporter = new CrashReporter({
    script: built("crashRelay.js"),
    name: markedName("crash-reporter", mark),
    folders,
    localStore,
    log,
  });
  const updater = new ClientUpdater({
    folders,
    localStore,
    log,
    silentDownloader: {
      script: built("silentDownloader.js"),
      name: markedName("SilentDownloader.exe", mark),
    },
  });

  // pages and windows
  let desktop: Desktop | undefined;
  const pages = built("../renderer");
  // The desktop needs the server's origin, so the server comes first and asks for `desktop` anew
  // at each request. Until it is set `isOwnRequest` says no, and everything but the open route
  // gets a 403. The first script is made after that check, so it finds a desktop.
  const pageServer = await startPageServer({
    folder: pages,
    pageFolder,
    port: Number(settings.pagePort),
    headers: () => desktop?.pageHeaders ?? {},
    isOwnRequest: (headers) => desktop?.isOwnRequest(headers) ?? false,
    firstScript: () =>
      `globalThis.workbenchSettings=${JSON.stringify(settings)};${desktop?.firstScript()}`,
    routes: {
      [EMPTY_PAGE]: { answer: emptyPage(readFileSync(`${pages}/pages/about/index.html`, "utf8")) },
      [WORKER_SCRIPT]: {
        answer: (response, address) => sendWorkerScript(response, address, runtimeAssets),
        isOpen: true,
      },
    },
    log: log.info,
  });
  desktop = await startDesktop({
    chromium: start.chromium,
    chromiumOptions: start.chromiumOptions,
    origin: pageServer.origin,
    folder: folders.desktop,
    stores: storeFiles,
    isService: isMarketplaceDomain,
    background: GROUND,
    emptyPage: pageServer.origin + EMPTY_PAGE,
    onProblem: (what, error) => log.error(`[Desktop]${what}`, error),
  });
  // Set up before the first window is made, so that its page does not load ahead of them.
  prepareRequests(desktop.requests, localStore);
  serveGateway(desktop, localStore, log.error);
  const support = launchSupportServer({
    requests: desktop.requests,
    localStore,
    downloaderStore: stores.downloaderStore,
    log,
    script: built("support.js"),
    name: markedName("support", mark),
    pageOrigin: pageServer.origin,
    // `findWindow` is a constant from further down, so a message may arrive only after that line
    // has run. Later ones are dropped while no workbench is open.
    tellWorkbench: (message) =>
      tellPage(findWindow(WindowType.STREAMING), IpcChannel.EVENT_DOWNLOAD_TASK, message),
  });
  const logCollector = new LogCollector({
    folders,
    localStore,
    log,
    workbench: () => findWindow(WindowType.STREAMING),
    support,
    sendEvent: (name, fields) => tracker.sendEvent(name, fields),
  });

  const logFiles = [logFile, pageLogFile];
  let media: Promise<Media | undefined> | undefined;
  // The exit and the window manager both hold this, and `once` gives them the same promise. A
  // start still under way is awaited and then closed; if the engine never came up there is nothing
  // to close.
  const endMedia = once(async () => {
    noteEnd(stores); // then the stream's end is told, as if the host had wanted it
    await (await media)?.close();
  });
  const exit = createExit({
    log,
    desktop,
    lock,
    pageServer,
    localService,
    logFiles,
    support,
    updater,
    crashReporter,
    endMedia,
    endSession: () => endSession(desktop.cookies, localStore),
  });
  // the first window loads while the service is asked whether it may be shown
  const mayShow = localService.ready
    .then(() => findForcedUpdate(localStore, log))
    .then((update) => {
      // Without a forced update, or with one whose version this installation has given up, the
      // windows may be shown and the ordinary check follows ten seconds later.
      if (!update || isGivenUp(folders.versions, update.latestVersionInfo.version)) {
        setTimeout(() => void updater.checkForUpdates(), START_IS_OVER).unref();
        return;
      }
      void updater.bringUpdate();
      // Taken before the update window is made, so that it is not destroyed with the others.
      // `windows` is already set here, because there is no await between this chain and its
      // declaration.
      const others = windows.getWindows();
      windows.createWindow(WindowType.CLIENT_UPDATER, { ...update });
      for (const other of others) other.destroy(); // the login too: who is not signed in must update as well
    });
  const windows = new WindowManager({
    desktop,
    stores,
    log,
    mayShow,
    // The type becomes the name in the path, which the page server hands to `pageFolder`: `about`
    // gives `/about.html`.
    pageAddress: (type) => `${pageServer.origin}/${type}.html`,
    userAgentSuffix: ` ${settings.gatewayAppKey}.${APP_NAME}.${seenSystem.platform}`,
    hasStarted: once(() => confirmVersion(folders.versions, version)),
    restoreLoginCookies: () => restoreLoginCookies(desktop.cookies, localStore),
    sendEvent: (name, fields) => tracker.sendEvent(name, fields),
    // `warn` is declared further down, so passing it on directly would throw here; the arrow looks
    // it up when called.
    warn: (content) => warn(content),
    failures: {
      logError: mainErrorTracker.logError,
      logCustom: mainErrorTracker.logCustom,
      collectLogs: () => void logCollector.start(),
      // Nobody waits for this note, and a failure to write it ends in the log.
      noteCrash: (info) =>
        void writeLocalCacheInfo(join(folders.logs, "crashinfo.json"), info).catch(log.error),
      reportCrash: (page, details) => crashReporter.reportPage(page, details),
      askForCrashReport: support.askForCrashReport,
    },
    exit: {
      endMedia,
      startSilentUpdate: () => void updater.execSilentUpdate(),
      // The last collection is awaited, so this step of the exit lasts until it is over.
      async closeLogs() {
        logCollector.stop();
        await logCollector.start();
      },
      stopSupportProcess() {
        // The pid is forgotten when the process could be stopped. Otherwise it stays in the store,
        // where the next start compares it with the processes it had to end.
        if (support.stop()) localStore.delete(StoreKey.UTILITY_PROCESS_PID);
        else tracker.sendEvent("kill_utility_process_fail_when_exit", { et: "OTHER" });
      },
      quit() {
        // by now the support process has read what it sends
        const old = [folders.nativeLogs, folders.logs].map((folder) => removeExpiredDirs(folder));
        // Waits for both removals but not for their success, so an old folder that cannot be
        // deleted does not keep the program from ending.
        void Promise.allSettled(old).then(() => exit());
      },
    },
  });

  // what pages and later launches ask for
  const findWindow = (type: WindowType) => windows.getWinByType(type);
  const warn = (content: string) =>
    tellPage(findWindow(WindowType.STREAMING), IpcChannel.SHOW_TOAST, { status: "error", content });
  desktop.on("chooser-failed", () => warn("无法打开选择文件的窗口，请检查系统组件 zenity"));
  // A toast needs a page, and without Chromium there is none, so this message takes another way to
  // the host.
  desktop.on("given-up", () => {
    void tellHost("浏览器 Chromium 多次意外停止，请重新打开程序。", "程序已退出");
  });
  const warnOfDisk = (loss: string) => warn(`磁盘已满或无法写入，${loss}，请清理磁盘空间`);
  // From here `onProblem` can reach the host. `once` keeps a full disk from raising a toast at
  // every failed write.
  warnHost = once(() => warnOfDisk("设置将无法保存"));
  // Has a `once` of its own, so that a warning about the settings does not use up the one about
  // scenes.
  const warnOfScenes = once(() => warnOfDisk("场景将无法保存"));
  const deepLinks = new DeepLinks({ desktop, localStore, log, findWindow });
  const service = new IpcMainService({
    desktop,
    // Passes on all arguments, since requests may carry a selector that the shorter `findWindow`
    // above does not take.
    findWindow: (...by) => windows.getWinByType(...by),
  });
  // The channels have to be open before the first window is created below, as its page may use
  // them at once.
  service.initMain();
  registerIpcHandlers({
    desktop,
    stores,
    windows,
    log,
    logFile,
    pageLogFile,
    folders,
    mainErrorTracker,
    service,
    deepLinks,
    support,
    updater,
    crashReporter,
    resourceDownloader: new ResourceDownloader(folders.downloads, stores.downloaderStore, log),
    runtimeAssets,
    logCollector,
    exit,
  });
  log.info("[App]app ready");
  // The program's own command line may carry a link too; the second argument sets this call apart
  // from the one for later launches.
  deepLinks.handle(process.argv, true);
  lock.onLaunch((commandLine) => {
    log.info("[App]app-event: second-instance");
    // A launch during the exit is not lost: its command line goes to the exit, which is asked to
    // start the program again.
    if (windows.isExiting) {
      exit({ relaunch: commandLine, isNewLaunch: true }); // nobody waits for the end of a program that he wants again
      return;
    }
    // The first visible one in this order comes to the front: the current window, the login, the
    // workbench. If none is visible nothing is focused, but the link is still handled.
    const window = [
      windows.getCurrentWin(),
      findWindow(WindowType.LOGIN),
      findWindow(WindowType.STREAMING),
    ].find((each) => each?.isVisible);
    if (window?.isMinimized) window.restore();
    window?.focus();
    deepLinks.handle(commandLine);
  });

  // Runs once now, so that the size is stored before the first window is made, and again whenever
  // the displays change.
  const noteScreen = () => {
    const { width, height } = desktop.screen.primary.workArea;
    log.info(`Hard_screen_${width}*${height}`);
    localStore.set(StoreKey.MAIN_SCREEN_SIZE, { width, height });
  };
  noteScreen();
  desktop.on("displays-changed", noteScreen);
  const isContainer = windows.isContainerMode;
  // In container mode another type of window comes first, and it is not given the start time.
  const first = windows.createWindow(
    isContainer ? WindowType.STREAMING_CONTAINER : WindowType.STREAMING,
    isContainer ? {} : { startTime },
  );
  const session = { domain: settings.domain, name: LoginCookie.SESSION };
  // Read once here, so that a login stored later in this run does not change the decision below.
  const wasSignedIn = localStore.has(StoreKey.LOGIN_COOKIE);
  first?.once("started-loading", async () => {
    // it takes the workbench's place, which goes on loading unseen while the host types
    if (wasSignedIn || (await desktop.cookies.get(session)).length > 0) return;
    if (first.isDestroyed) return; // the program must be updated first
    windows.openWindow(WindowType.LOGIN);
    windows.behindLogin = first;
  });

  // nothing waits for these
  media = startMedia({
    desktop,
    dataFolder: folders.userData,
    mark,
    recordingsFolder: folders.recordings,
    origin: pageServer.origin,
    ingestAddress: `rtmp://127.0.0.1:${settings.ingestPort}/live`,
    rooms: {
      address: settings.roomAddress,
      async session() {
        // Without a session cookie the answer is undefined; otherwise it is a single `name=value`
        // pair.
        const [cookie] = await desktop.cookies.get(session);
        return cookie && `${cookie.name}=${cookie.value}`;
      },
    },
    log: (text) => log.info(`[Media]${text}`),
    onPush: (state) => localStore.set(StoreKey.CURRENT_STREAMING_STATUS, state),
    // Trouble with scenes is told once, while a stopped recording is told each time, as every one
    // is a loss of its own.
    onDiskTrouble: (lost) => (lost === "scenes" ? warnOfScenes() : warnOfDisk("录制已停止")),
    onRestart(standstill) {
      // Milliseconds become whole seconds, at least one: 400 rounds to 0 and is told as 1, 3600 as
      // 4. A standstill of 0 or undefined leaves the sentence out.
      const seconds = standstill && Math.max(1, Math.round(standstill / 1000));
      const missed = seconds ? `，观众画面停顿了约${seconds}秒` : "";
      const confirmData = { content: `程序窗口意外停止，已自动恢复${missed}`, okText: "我知道了" };
      findWindow(WindowType.STREAMING)?.send(IpcChannel.SHOW_CONFIRM, { confirmData, fromId: 0 });
    },
    onScenesLost: () => warn("场景文件已损坏，无法恢复，请重新添加元素"),
  }).catch((error: unknown) => {
    // The failure ends here and `media` yields undefined, so the program runs on without an
    // engine, and the exit and the cookie listener find nothing to do.
    log.error("[Media]the engine does not start", error);
    return undefined;
  });
  // A change that comes while the engine is still starting waits for it and refreshes the login
  // then.
  desktop.cookies.on("changed", () => void media?.then((running) => running?.refreshLogin()));
  tracker.sendEvent("start_main_process", { et: "OTHER" });
  // True when the support process noted by the earlier run was among those that had to be ended. A
  // missing pid is looked up as 0.
  if (start.leftovers.includes(localStore.get(StoreKey.UTILITY_PROCESS_PID) ?? 0))
    tracker.sendEvent("kill_utility_process_when_start", { et: "OTHER" });
  void localService.ready.then(() => {
    void loadStartDocuments(localStore, log);
    void runtimeAssets.queryAssets();
  });
  // A run with a data folder from the environment does not register the scheme, so links stay with
  // whichever program has it.
  if (!process.env["WORKBENCH_DATA"])
    void registerScheme(process.env["WORKBENCH_LAUNCHER"] ?? built("main.js"), log);
  // These jobs are put off so that they do not slow down the start. The timer is unreferenced and
  // so does not keep the process alive by itself.
  setTimeout(() => {
    void logMachine(log, folders, version);
    // what has crashed before lies in the crash folder
    crashReporter.start().catch((error: unknown) => log.error("[crash-reporter]start fail", error));
    // The support process is optional and starts only while its setting is on.
    if (localStore.isOn(StoreKey.ENABLE_SUPPORT_SERVER)) support.start();
    watchPowerEvents(markedName("power", mark), (event) =>
      log.info(`The system is ${event.replace("-", " ")}`),
    );
    reportMainMemoryInfo({ localStore, log, signs: processSigns(folders) });
  }, START_IS_OVER).unref();
  // Repeats for as long as the program runs, but like the timer above it does not hold up the end
  // of the process.
  setInterval(() => void logCollector.start(), LOGS_EVERY).unref();
}
