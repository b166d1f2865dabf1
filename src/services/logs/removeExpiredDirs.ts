import { readdir, rm, stat } from "node:fs/promises";
import { join } from "node:path";

/** Removes a folder of logs when one of its files has lain there that long; its subfolders alike. */
export async function removeExpiredDirs(folder: string, hours = 168): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const oldest = Date.now() - hours * 3_600_000;
  let isExpired = false;
  for (const entry of entries) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) await removeExpiredDirs(path, hours);
    else isExpired ||= (await stat(path)).ctimeMs <= oldest;
  }
  if (isExpired) await rm(folder, { recursive: true });
}
