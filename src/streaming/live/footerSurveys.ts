import { StoreKey } from "#common/storeKey.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { monitorHolder } from "#telemetry/monitorHolder.ts";

const SURVEYS = [2824, 3434, 4041];
const ASKED_AFTER = 5000;
const isTestRun = localStore.isOn(StoreKey.APP_RUN_TEST);
let waiting: ReturnType<typeof setTimeout> | undefined;

/** After the start and after each live: the service may have a question for this host. */
export function openFooterSurveys(): void {
  if (isTestRun) return;
  clearTimeout(waiting);
  waiting = setTimeout(() => {
    for (const id of SURVEYS)
      monitorHolder.monitor?.openSurvey({
        id,
        autoTrigger: true,
        onSurveyMounted: () => rendererLogger.info(`[footer]handleOpenOqm ${id}`),
      });
  }, ASKED_AFTER);
}

/** The next live has begun to matter, and they would cover its comments. */
export function closeFooterSurveys(): void {
  clearTimeout(waiting);
  for (const id of SURVEYS) monitorHolder.monitor?.closeSurvey({ id });
}
