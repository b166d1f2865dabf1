import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";

import type { Plugin } from "vite";

/**
 * Compiles AssemblyScript: an import of "#folder/name.wasm" gives the bytes of the module made from
 * name.as.ts. They travel inside the script, so that pages, workers and tests load them alike.
 */
export function assemblyScript(): Plugin {
  return {
    name: "assemblyscript",
    enforce: "pre",
    resolveId(source) {
      if (!source.startsWith("#") || !source.endsWith(".wasm")) return null;
      const file = resolve("src", source.slice(1).replace(/wasm$/, "as.ts"));
      return existsSync(file) ? `${file}?compiled` : null;
    },
    async load(id) {
      if (!id.endsWith(".as.ts?compiled")) return null;
      const file = id.slice(0, -"?compiled".length);
      this.addWatchFile(file);
      const code = Buffer.from(await compiled(file)).toString("base64");
      return `export default Uint8Array.from(atob("${code}"), (c) => c.charCodeAt(0));`;
    },
  };
}

const KEPT = ".cache/assemblyscript";

/** The compiler takes seconds, in every build and at every start of the tests: what it made is kept. */
async function compiled(file: string): Promise<Uint8Array> {
  const text = sourceOf(file);
  const kept = join(
    KEPT,
    `${createHash("sha256").update(OPTIONS).update(text).digest("hex")}.wasm`,
  );
  if (existsSync(kept)) return readFileSync(kept);
  const binary = await compile(file);
  mkdirSync(KEPT, { recursive: true });
  const partial = `${kept}.${process.pid}`;
  writeFileSync(partial, binary);
  renameSync(partial, kept);
  return binary;
}

/** The file's text with that of all files that it imports. */
function sourceOf(file: string, seen = new Set<string>()): string {
  if (seen.has(file)) return "";
  seen.add(file);
  const text = readFileSync(file, "utf8");
  const imported = [...text.matchAll(/from "(\.[^"]+)"/g)].map(([, path = ""]) => {
    const named = resolve(file, "..", path);
    return sourceOf(named.endsWith(".ts") ? named : `${named}.ts`, seen);
  });
  return [text, ...imported].join("\n");
}

const OPTIONS =
  "--optimizeLevel 3 --runtime minimal --enable simd --noAssert --use abort= --importMemory --initialMemory 8192";

async function compile(file: string): Promise<Uint8Array> {
  const { default: asc } = await import("assemblyscript/asc"); // slow to load
  let binary: Uint8Array | undefined;
  let messages = "";
  const { error } = await asc.main([file, "--outFile", "module.wasm", ...OPTIONS.split(" ")], {
    stderr: { write: (text) => void (messages += String(text)) },
    writeFile(_name, contents) {
      if (typeof contents !== "string") binary = contents;
    },
  });
  if (error || !binary) throw new Error(`${error?.message ?? "nothing compiled"}\n${messages}`);
  return binary;
}
