import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { isOnAirSoon, isRecording } from "#common/streamState.ts";
import { withoutQueries } from "#common/text.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { readMemory } from "#platform/system/machine.ts";
import { listProcesses } from "#platform/system/processes.ts";
import type { WindowSurroundings } from "#shell/windows/windowSurroundings.ts";

/** In so many milliseconds one page is brought back, whichever window it belongs to. */
const RELOAD_EVERY = 10_000;
const REPORT_AFTER = 3000;

type Surroundings = Pick<WindowSurroundings, "failures" | "log" | "stores">;

/** What happens when a window's page dies or does not load. `giveUp`: it is not brought back any more. */
export function watchFailures(
  around: Surroundings,
  window: DesktopWindow,
  giveUp: () => void,
): void {
  const { failures } = around;
  const reportLater = () => setTimeout(() => failures.askForCrashReport(), REPORT_AFTER);

  const bringBack = reloadOnce(around, window, giveUp);
  window.on("crashed", (reason, exitCode) => {
    if (!reportCrash(around, window, { reason, exitCode })) {
      if (!window.isDestroyed) giveUp();
      return;
    }
    bringBack();
    reportLater();
  });
  window.on("load-failed", (address, error) => {
    failures.logError(new Error(`${address}: ${error}`));
    reportLater();
  });
  window.on("unresponsive", () => {
    failures.logError(new Error(`${window.address} does not answer`));
    reportLater();
  });
}

/**
 * Reloads the page, unless that has just been done and did not help. When another window's page was
 * brought back a moment ago this one waits its turn: pages can share a process, and die with it. On the
 * air and while a recording runs it is tried again and again.
 */
function reloadOnce(
  { log, stores: { localStore } }: Surroundings,
  window: DesktopWindow,
  giveUp: () => void,
): () => void {
  let reloaded = 0;
  let isDead = false;
  window.on("started-loading", () => {
    isDead = false;
  });
  const reload = () => {
    if (!isDead || window.isDestroyed) return;
    const last = localStore.get(StoreKey.RELOAD_PAGE_LAST_TIME) ?? 0;
    const now = Date.now();
    log.info("[Reload]win reload ready", last, now);
    // a time to come was kept before the clock was set back
    if (now >= last && now - last <= RELOAD_EVERY) {
      if (last === reloaded && !isAtWork(localStore)) giveUp();
      else setTimeout(reload, last + RELOAD_EVERY - now + 1);
      return;
    }
    reloaded = now;
    // the second one says that the workbench comes back: left by another window, it would mislead the next host's
    const isWorkbench = window.id === localStore.get(StoreKey.STEAMING_WIN_ID);
    localStore.setList([
      { key: StoreKey.RELOAD_PAGE_LAST_TIME, value: now },
      ...(isWorkbench ? [{ key: StoreKey.MAIN_CRASH_RELOAD_START_TIME, value: now }] : []),
    ]);
    window.reload();
  };
  return () => {
    isDead = true;
    reload();
  };
}

/** The show goes on without the page: its host must get it back. */
const isAtWork = (localStore: LocalStore) =>
  isOnAirSoon(localStore.get(StoreKey.CURRENT_STREAMING_STATUS)) ||
  isRecording(localStore.get(StoreKey.RECORD_STATUS));

/** False when nothing more is to be done about it. */
function reportCrash(
  { failures, log, stores: { localStore } }: Surroundings,
  window: DesktopWindow,
  details: { reason: string; exitCode: number },
): boolean {
  const pageUrl = withoutQueries(window.address);
  failures.collectLogs();
  failures.noteCrash({ pageUrl, mainCrashReloadCostTime: -1 });
  failures.reportCrash(pageUrl, details);
  log.info("[RenderProcessGone]reason", details.reason);
  const reload = localStore.isOn(StoreKey.IS_CRASH_RELOAD_PAGE);
  log.info("[RenderProcessGone]isReloadPage", reload);
  if (!(reload || isAtWork(localStore)) || window.isDestroyed) return false;

  logMemory(log, details.reason).catch((error: unknown) => log.error("[Crash]memory", error));
  const err = JSON.stringify(window.options.title ?? "") + JSON.stringify(details);
  failures.logCustom({ p1: "crash", msg: JSON.stringify({ err, pageUrl, title: window.title }) });
  return true;
}

async function logMemory(log: WindowSurroundings["log"], reason: string): Promise<void> {
  const { free, swapFree } = await readMemory();
  log.info(`[Crash]Perf_Memory_Free_${free / 1024}_SwapFree_${swapFree / 1024}`);
  if (reason !== "oom") return;
  const processes = await listProcesses();
  const used = processes.reduce((sum, { memory }) => sum + memory / 1024, 0);
  const largest = processes.toSorted((a, b) => b.memory - a.memory).slice(0, 20);
  log.info("[OOM]getAllProcessesMemoryInfo", used, JSON.stringify(largest));
}
