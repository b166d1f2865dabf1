import { type GrayRule, passesAssetRule } from "#common/grayRule.ts";
import { fillTemplate } from "#renderer/base/formats.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { getGrayRuleContext } from "#renderer/remote/grayRuleContext.ts";
import { queryKeptDocument } from "#renderer/remote/keptDocument.ts";
import type { PageModule } from "#renderer/remote/pageModules.ts";

interface MicroModule {
  id: string;
  version: string;
  /** `${version}` stands for the version. */
  urls: readonly string[];
  /** The first whose rule holds for the user gives the version. */
  grayData?: readonly { metaData: GrayRule; version: string }[];
}

/** The micro modules of those ids for this user; those that cannot be had are left out. */
export async function queryMicroModule(
  ids: readonly string[],
): Promise<Record<string, PageModule>> {
  const found: Record<string, PageModule> = {};
  try {
    const document = await queryKeptDocument("MICRO_MODULE");
    if (!document) throw new Error("no document");
    const context = getGrayRuleContext();
    const modules = (document["data"] ?? []) as readonly MicroModule[];
    for (const module of modules.filter(({ id }) => ids.includes(id))) {
      try {
        const gray = module.grayData?.find(({ metaData }) => passesAssetRule(metaData, context));
        const version = (gray ?? module).version;
        const url = module.urls.map((template) => fillTemplate(template, { version }));
        found[module.id] = { name: module.id, url };
      } catch (error) {
        rendererLogger.error(`parse microModule ${module.id} error: `, error);
      }
    }
  } catch (error) {
    rendererLogger.error("queryMicroModule error:", error);
  }
  return found;
}
