import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";

import { type AsyncZippable, zip } from "fflate";

import { packagesLoadedLate } from "#common/config/packagesLoadedLate.ts";

/** The program's own folder: this service comes with it. */
const program = fileURLToPath(new URL("../..", import.meta.url));

/**
 * Packs the program as it is, under another version, into a file that an older one can install. Answers
 * what a feed says of it.
 */
export async function packProgram(
  version: string,
  file: string,
): Promise<{ size: number; sha512: string }> {
  const files: AsyncZippable = {};
  const add = async (path: string) => {
    files[relative(program, path)] = await readFile(path);
  };
  for (const folder of [join(program, "dist"), ...(await modulesOf(packagesLoadedLate))])
    for (const entry of await readdir(folder, { recursive: true, withFileTypes: true }))
      if (entry.isFile()) await add(join(entry.parentPath, entry.name));
  const about = JSON.parse(await readFile(join(program, "package.json"), "utf8")) as object;
  files["package.json"] = Buffer.from(JSON.stringify({ ...about, version }, null, 2));

  const archive = await promisify<AsyncZippable, { level: 1 }, Uint8Array>(zip)(files, {
    level: 1,
  });
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, archive);
  return { size: archive.length, sha512: createHash("sha512").update(archive).digest("base64") };
}

/** The folders of these packages and of all that they need. */
async function modulesOf(names: readonly string[]): Promise<string[]> {
  const folders = new Set<string>();
  const wanted = [...names];
  for (let name = wanted.pop(); name !== undefined; name = wanted.pop()) {
    const folder = join(program, "node_modules", name);
    // what another system needs is not here
    if (folders.has(folder) || !existsSync(folder)) continue;
    folders.add(folder);
    const { dependencies = {}, optionalDependencies = {} } = JSON.parse(
      await readFile(join(folder, "package.json"), "utf8"),
    ) as Record<string, Record<string, string>>;
    wanted.push(...Object.keys(dependencies), ...Object.keys(optionalDependencies));
  }
  return [...folders];
}
