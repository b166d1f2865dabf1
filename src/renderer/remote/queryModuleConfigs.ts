import type { MicroModuleName } from "#common/microModuleName.ts";
import { fetchDocument } from "#gateway/client/api/fetchDocument.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  type ModuleDocument,
  type PageModule,
  resolveModule,
} from "#renderer/remote/pageModules.ts";

export type PageModules = Partial<Record<MicroModuleName, PageModule>>;

/** The page modules of those names for that user. Fails when the service does not tell. */
export async function queryModuleConfigs(
  names: readonly MicroModuleName[],
  userId: string | number,
): Promise<PageModules> {
  const document = await fetchDocument<ModuleDocument>([
    "f767ee006135484d961e398b5c575146",
    "37862f3ef4b94d84925ffda7759d2260",
  ]);
  const modules: PageModules = {};
  for (const name of names) {
    const module = resolveModule(name, document, String(userId), isPre());
    if (module) modules[name] = module;
    else rendererLogger.error(`[Fatal Error] Couldn't load configuration for module "${name}".`);
  }
  return modules;
}
