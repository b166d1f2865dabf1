import { readFile, writeFile } from "node:fs/promises";

/** Lays fields over the record in a JSON file; one that cannot be read counts as empty. */
export async function writeLocalCacheInfo(
  file: string,
  fields: Readonly<Record<string, unknown>>,
): Promise<void> {
  const known = await readFile(file, "utf8")
    .then((text) => JSON.parse(text) as object)
    .catch(() => ({}));
  await writeFile(file, JSON.stringify({ ...known, ...fields }));
}
