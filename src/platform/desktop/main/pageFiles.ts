import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { dirname } from "node:path";

/** Local files as our own pages ask for them, by the name of what is to be done. */
const operations: Record<string, (path: string, content: unknown) => unknown> = {
  exists: (path) => existsSync(path),
  readText: (path) => readFile(path, "utf8"),
  readBytes: (path) => readFile(path),
  readBase64: (path) => readFile(path, "base64"),
  writeText: (path, text) => write(path, String(text)),
  writeBytes: (path, bytes) => write(path, bytes as Uint8Array),
  remove: (path) => rm(path, { recursive: true, force: true }),
  makeFolder: (path) => mkdir(path, { recursive: true }).then(() => {}),
  list: (path) => readdir(path),
  async stat(path) {
    const found = await stat(path);
    return {
      size: found.size,
      isFile: found.isFile(),
      modified: found.mtimeMs,
    };
  },
};

export function answerFileCall([name, path, content]: unknown[]): unknown {
  const operation = operations[String(name)];
  if (!operation || typeof path !== "string")
    throw new Error(`no file operation "${String(name)}"`);
  return operation(path, content);
}

async function write(path: string, content: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
}
