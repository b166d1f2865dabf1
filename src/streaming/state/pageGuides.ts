import { isVersionInRange } from "#common/version.ts";
import { appInfo, isPreAtLoad } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { userGuideStore } from "#renderer/base/stores.ts";
import { loadQvConfig } from "#renderer/remote/qvConfig.ts";
import type { GuideConfig, GuideSet } from "#renderer/ui/guide/guideConfig.ts";

/**
 * What explains each page to a new host: of every kind the set for this version, if there is one. Kept for
 * the other windows too; nothing when it cannot be had.
 */
export async function loadGuides(): Promise<readonly GuideConfig[] | undefined> {
  const id = isPreAtLoad ? "339131" : "4dc5245e510145c688f4771981e06c04";
  const document = await loadQvConfig(id, { usePre: isPreAtLoad });
  if (!document) {
    rendererLogger.error("获取引导配置失败");
    return undefined;
  }
  const pages = ((document["data"] ?? []) as readonly GuideConfig[]).map((page) => ({
    ...page,
    popoverGuides: forThisVersion(page.popoverGuides),
    highlightGuides: forThisVersion(page.highlightGuides),
    tourGuides: forThisVersion(page.tourGuides),
  }));
  userGuideStore.set("guideConfigs", pages);
  return pages;
}

function forThisVersion(guides: readonly GuideSet[] = []): readonly GuideSet[] {
  const guide = guides.find((each) => isVersionInRange(appInfo.version, { ...each, expect: true }));
  return guide ? [guide] : [];
}
