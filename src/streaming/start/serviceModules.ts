import { MicroModuleName } from "#common/microModuleName.ts";
import { textOf } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { lastAnswersStore } from "#renderer/base/stores.ts";
import { queryModuleConfigs } from "#renderer/remote/queryModuleConfigs.ts";
import { pageState } from "#streaming/state/pageState.ts";

/** Which pages of the service the workbench shows to this host. Each may be asked for again after a failure. */

const MODULES = [
  MicroModuleName.LIVE_BENCH_COPY_TOOLBOX,
  MicroModuleName.LIVE_ACTIVE_USER,
  MicroModuleName.LIVE_NEW_COMMENT,
  MicroModuleName.LIVE_ENDING,
];

/** Questions are numbered: a slow answer to an early one takes nothing back that a later one has brought. */
const question = { last: 0, answered: 0 };

/** Until the service answers, and when it does not, the host has the modules that he had last. */
export async function loadModules(userId: string): Promise<void> {
  pageState.areModulesMissing = false;
  const kept = lastAnswersStore.get("pageModules");
  if (kept) pageState.microModules ??= kept;
  // only some services have rewards
  const names = pageState.showReward ? [...MODULES, MicroModuleName.LIVE_NEW_REWARD] : MODULES;
  const number = ++question.last;
  try {
    const found = await queryModuleConfigs(names, userId);
    if (number < question.answered) return;
    question.answered = number;
    pageState.microModules = found;
    lastAnswersStore.set("pageModules", found);
  } catch (error) {
    rendererLogger.info("[streaming]page modules fail", error);
    pageState.areModulesMissing = true;
  }
}

/** Whether it is there now. */
export async function loadLiveSelector(): Promise<boolean> {
  try {
    const { data } = await liveConfigApi.fetchMicroModuleRepo({
      repoName: "brivo/ovra-pc-live-manager",
    });
    rendererLogger.info("[streaming]ovra-pc-live-manager", data);
    const [entry] = data ?? [];
    const url = [entry?.microModulesJson?.microModule ?? []].flat().map(textOf);
    if (entry?.title && url.length > 0) pageState.liveSelector = { name: entry.title, url };
  } catch (error) {
    rendererLogger.info("[streaming]live selector fail", error);
  }
  return pageState.liveSelector !== undefined;
}
