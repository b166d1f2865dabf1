import { readFileSync } from "node:fs";

import type { Plugin } from "vite";

const LICENCE = "scripts/Apache-2.0.txt";

/** Whose files travel with the pages under a licence that wants to be told of. */
const packages = [
  "@litertjs/core",
  "@litertjs/wasm-utils",
  "@mediapipe/face_detection",
  "@mediapipe/face_mesh",
  "@mediapipe/pose",
];

/** Leaves NOTICES.txt beside the built pages. */
export function notices(): Plugin {
  return {
    name: "notices",
    apply: "build",
    applyToEnvironment: ({ name }) => name === "client",
    generateBundle() {
      const list = packages.map((name) => {
        const text = readFileSync(`node_modules/${name}/package.json`, "utf8");
        const { version, license, author } = JSON.parse(text) as Record<string, string>;
        if (license !== "Apache-2.0")
          throw new Error(`${name} has another licence now: ${license}`);
        return `${name} ${version}${author ? `, ${author}` : ""}`;
      });
      const source = `This program contains, under the licence below:\n\n${list.join("\n")}\n\n${readFileSync(LICENCE, "utf8")}`;
      this.emitFile({ type: "asset", fileName: "NOTICES.txt", source });
    },
  };
}
