import { readFileSync } from "node:fs";
import { join } from "node:path";

import { settingVariable } from "#common/settingVariable.ts";

/**
 * Settings of the data folder's `settings.json`, as variables for this process and its children.
 * What the environment says already stays. To be read before `common/settings.ts` is loaded.
 */
export function readSettingsFile(dataFolder: string, environment = process.env): void {
  const file = join(dataFolder, "settings.json");
  let chosen: unknown;
  try {
    chosen = JSON.parse(readFileSync(file, "utf8"));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT")
      console.error(`${file} is left out: ${(error as Error).message}`);
    return;
  }
  for (const [name, value] of Object.entries(chosen ?? {}))
    environment[settingVariable(name)] ??= String(value);
}
