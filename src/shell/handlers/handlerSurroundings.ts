import type { Logger, LogOutput } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import type { CrashReporter } from "#services/crash/crashReporter.ts";
import type { LogCollector } from "#services/logs/logCollector.ts";
import type { ResourceDownloader } from "#services/resourceDownloader.ts";
import type { RuntimeAssetsManager } from "#services/runtimeAssetsManager.ts";
import type { Support } from "#services/support/launchSupportServer.ts";
import type { ClientUpdater } from "#services/update/clientUpdater.ts";
import type { DeepLinks } from "#shell/deepLinks/deepLinks.ts";
import type { Exit } from "#shell/exit.ts";
import type { IpcMainService } from "#shell/messages/ipcMainService.ts";
import type { Folders } from "#shell/start/folders.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import type { ErrorTracker } from "#telemetry/errorTracker.ts";

/** What answering the pages' requests takes. */
export interface HandlerSurroundings {
  desktop: Desktop;
  stores: Stores;
  windows: WindowManager;
  log: Logger;
  /** The files of main and of the pages. */
  logFile: LogOutput;
  pageLogFile: LogOutput;
  folders: Folders;
  mainErrorTracker: ErrorTracker;
  service: IpcMainService;
  deepLinks: DeepLinks;
  resourceDownloader: ResourceDownloader;
  runtimeAssets: RuntimeAssetsManager;
  logCollector: LogCollector;
  support: Support;
  updater: ClientUpdater;
  crashReporter: CrashReporter;
  exit: Exit;
}
