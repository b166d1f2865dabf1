import { createHash } from "node:crypto";
import { once } from "node:events";
import { createWriteStream, existsSync } from "node:fs";
import { mkdir, readdir, readFile } from "node:fs/promises";
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

import { Zip, ZipPassThrough } from "fflate";

import { packagesLoadedLate } from "#common/packagesLoadedLate.ts";
import { FONT_PACKAGE } from "#localservice/sites/look.ts";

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
  await mkdir(dirname(file), { recursive: true });
  const output = createWriteStream(file);
  const finished = once(output, "finish");
  const hash = createHash("sha512");
  const archive = new Zip((error, bytes, isLast) => {
    if (error) output.destroy(error);
    hash.update(bytes);
    output.write(bytes);
    if (isLast) output.end();
  });
  // one after the other: whoever asks this service meanwhile gets his answer
  const add = (name: string, content: Uint8Array) => {
    const entry = new ZipPassThrough(name);
    archive.add(entry);
    entry.push(content, true);
  };
  const modules = await modulesOf([...packagesLoadedLate, FONT_PACKAGE]);
  for (const folder of [join(program, "dist"), ...modules])
    for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
      const path = join(entry.parentPath, entry.name);
      if (entry.isFile()) add(relative(program, path), await readFile(path));
    }
  const about = JSON.parse(await readFile(join(program, "package.json"), "utf8")) as object;
  add("package.json", Buffer.from(JSON.stringify({ ...about, version }, null, 2)));
  archive.end();
  await finished;
  return { size: output.bytesWritten, sha512: hash.digest("base64") };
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
