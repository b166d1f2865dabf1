import { setTimeout as sleep } from "node:timers/promises";

import { StoreKey } from "#common/storeKey.ts";
import type { WindowSurroundings } from "#shell/windows/windowSurroundings.ts";

/** So long the program lives on after its last window, for what is still under way. */
const EXIT_AFTER = 5000;

/** The program's last steps. A step that fails is logged and keeps none of the others back. */
export async function leave({
  log,
  stores: { localStore },
  exit,
}: Pick<WindowSurroundings, "log" | "stores" | "exit">): Promise<void> {
  log.info("[WindowManager]detect process exit");
  const step = async (name: string, work: () => unknown) => {
    try {
      await work();
    } catch (error) {
      log.error(`[WindowManager]${name} error`, error);
    }
  };
  await step("endMedia", () => exit.endMedia());
  const updates = localStore.isOn(StoreKey.ENABLE_SILENT_UPDATE);
  log.info("[WindowManager]enableSilentUpdate", updates);
  if (updates) await step("execSilentUpdate", () => exit.startSilentUpdate());
  localStore.set(StoreKey.APP_EXIT_TIME, Date.now());
  await step("closeLogs", () => exit.closeLogs());
  await step("beforeExit", () => exit.stopSupportProcess());
  const delay = localStore.get(StoreKey.PROCESS_EXIT_TIMEOUT) ?? EXIT_AFTER;
  log.info("[WindowManager]main process exit delay time", delay);
  await sleep(delay);
  log.info("App is exiting......");
  exit.quit();
}
