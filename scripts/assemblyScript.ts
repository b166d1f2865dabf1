import { existsSync } from "node:fs";
import { resolve } from "node:path";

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
      const code = Buffer.from(await compile(file)).toString("base64");
      return `export default Uint8Array.from(atob("${code}"), (c) => c.charCodeAt(0));`;
    },
  };
}

async function compile(file: string): Promise<Uint8Array> {
  const { default: asc } = await import("assemblyscript/asc"); // slow to load
  let binary: Uint8Array | undefined;
  let messages = "";
  const options =
    "--optimizeLevel 3 --runtime minimal --enable simd --noAssert --use abort= --importMemory --initialMemory 8192";
  const { error } = await asc.main([file, "--outFile", "module.wasm", ...options.split(" ")], {
    stderr: { write: (text) => void (messages += String(text)) },
    writeFile(_name, contents) {
      if (typeof contents !== "string") binary = contents;
    },
  });
  if (error || !binary) throw new Error(`${error?.message ?? "nothing compiled"}\n${messages}`);
  return binary;
}
