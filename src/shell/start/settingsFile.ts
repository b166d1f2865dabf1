import { readFileSync } from "node:fs";
import { join } from "node:path";

import { settingVariable } from "#common/settingVariable.ts";
import { fieldsOf } from "#common/text.ts";

/**
 * Settings of the data folder's `settings.json`, as variables for this process and its children.
 * What the environment says already stays. To be read before `common/settings.ts` is loaded. Answers why the
 * program cannot start with them, for a developer and for the host; nothing when it can.
 */
export function readSettingsFile(dataFolder: string, environment = process.env) {
  const file = join(dataFolder, "settings.json");
  let chosen: unknown;
  try {
    chosen = JSON.parse(readFileSync(file, "utf8"));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT")
      console.error(`${file} is left out: ${(error as Error).message}`);
    return undefined;
  }
  const entries = Object.entries(fieldsOf(chosen));
  const wrong = entries.flatMap(([name, value]) => (isSetting(name, value) ? [] : name));
  if (wrong.length > 0)
    return {
      text: `${file} has values that cannot be used: ${wrong.join(", ")}`,
      words: `设置文件中的以下内容无效，程序无法启动。请改正或删除后重新打开。\n${wrong.join("、")}\n${file}`,
    };
  for (const [name, value] of entries) environment[settingVariable(name)] ??= String(value);
  return undefined;
}

/** A wrong one would end the start much later, where nobody knows any more whence it came. */
export function isSetting(name: string, value: unknown): boolean {
  if (!["string", "number", "boolean"].includes(typeof value)) return false;
  const text = String(value);
  if (name.endsWith("Port")) return /^\d{1,5}$/.test(text) && Number(text) < 65_536;
  const address = text.replaceAll("{domain}", "localhost").replaceAll("{port}", "80");
  return !name.endsWith("Address") || text === "" || URL.canParse(address);
}
