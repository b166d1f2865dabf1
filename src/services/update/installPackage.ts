import { existsSync } from "node:fs";
import { mkdir, open, readFile, readdir, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join, normalize, sep } from "node:path";
import { promisify } from "node:util";

import { unzip, type Unzipped } from "fflate";

import {
  chooseVersion,
  installedVersion,
  isGivenUp,
  isVersion,
  versionFolder,
} from "#platform/system/installedVersions.ts";

/**
 * Unpacks a checked package beside the other versions and, once all of it is on the disk, makes it the one
 * that runs next. Broken off anywhere it leaves the old version in force.
 */
export async function installPackage(
  archive: string,
  version: string,
  folder: string,
): Promise<void> {
  if (!isVersion(version)) throw new Error(`no version: ${version}`);
  const program = versionFolder(folder, version);
  const isThere = installedVersion(folder) === version && existsSync(program);
  // it may be running, or has failed to start: only a package that came since then may do better
  if (isThere && !isGivenUp(folder, version, (await stat(archive)).mtimeMs)) return;
  const arriving = `${program}.new`;
  await rm(arriving, { recursive: true, force: true });
  try {
    await unpackProgram(archive, version, arriving);
  } catch (error) {
    await rm(arriving, { recursive: true, force: true }); // the disk may be full
    throw error;
  }

  await rm(program, { recursive: true, force: true });
  await rename(arriving, program);
  await flushFolder(folder);
  const before = installedVersion(folder);
  chooseVersion(folder, version);
  // the one before may be running still; what is older than that has had its day
  for (const name of await readdir(folder))
    if (isVersion(name.replace(/\.new$/, "")) && name !== version && name !== before)
      await rm(join(folder, name), { recursive: true, force: true });
}

async function unpackProgram(archive: string, version: string, arriving: string): Promise<void> {
  const content = await promisify<Uint8Array, Unzipped>(unzip)(await readFile(archive));
  for (const [name, bytes] of Object.entries(content)) {
    const path = normalize(join(arriving, name));
    if (!path.startsWith(arriving + sep)) throw new Error(`${name} leads out of the package`);
    if (name.endsWith("/")) continue;
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, bytes, { flush: true });
  }
  const { version: packed } = JSON.parse(
    await readFile(join(arriving, "package.json"), "utf8"),
  ) as { version?: string };
  if (packed !== version) throw new Error(`the package holds ${packed}, not ${version}`);
}

/** The new name reaches the disk before anything relies on it. */
async function flushFolder(folder: string): Promise<void> {
  const handle = await open(folder);
  await handle.sync();
  await handle.close();
}
