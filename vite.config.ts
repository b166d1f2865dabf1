import { readdirSync } from "node:fs";
import { resolve } from "node:path";

import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";

import { assemblyScript } from "./scripts/assemblyScript.ts";
import { notices } from "./scripts/notices.ts";
import { packagesLoadedLate } from "./src/common/packagesLoadedLate.ts";

/** Every folder of src/pages is a window's page; the engine's page has no window. */
const pages = Object.fromEntries(
  [...readdirSync("src/pages").map((name) => `pages/${name}`), "platform/media/engine"].map(
    (folder) => [folder.replaceAll("/", "-"), resolve(`src/${folder}/index.html`)],
  ),
);

/**
 * The same document for all windows: what differs is in a folder's main.tsx, the title comes from main. Its
 * icon is the window's in the system's task bar.
 */
const windowDocuments: Plugin = {
  name: "window-documents",
  resolveId: (id) => (/\/src\/pages\/[^/]+\/index\.html$/.test(id) ? id : undefined),
  load: (id) =>
    /\/src\/pages\/[^/]+\/index\.html$/.test(id)
      ? `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8" />
    <link rel="icon" href="/renderer/ui/art/logo.svg" />
  </head>
  <body>
    <div id="root"></div>
    <script type="module" src="./main.tsx"></script>
  </body>
</html>
`
      : undefined,
};

/**
 * A window's page asks for a few scripts, and not for fifty small ones: each of them passes the main
 * process. What four pages share is in one of two, without React where the engine needs it too.
 */
const sharedScripts = [
  { name: "base", test: /\/src\/(common|platform)\//, minShareCount: 4, priority: 1 },
  { name: "page", minShareCount: 4 },
];

/** What Node runs: the main process and its children. */
const programs = {
  main: "src/shell/main.ts",
  support: "src/support/support.ts",
  silentDownloader: "src/support/silentDownloader.ts",
  crashRelay: "src/support/crashRelay.ts",
  localservice: "src/localservice/localservice.ts",
};

/** Runs in each window's page before the page's own scripts. */
const pageBridge: Plugin = {
  name: "page-bridge",
  transformIndexHtml: {
    order: "pre",
    handler: (_html, { path }) =>
      path.startsWith("/pages/")
        ? [{ tag: "script", attrs: { type: "module", src: "/renderer/base/bridge/pageBridge.ts" } }]
        : [],
  },
};

/**
 * A workbench that comes back after its loss has the host before it: its document can show that it comes before its
 * styles are there, which would hold up the first picture from the head.
 */
const stylesAfterSign: Plugin = {
  name: "styles-after-sign",
  transformIndexHtml: {
    order: "post",
    handler(html, { path }) {
      if (!path.startsWith("/pages/streaming/")) return html;
      const styles = /^ *<link rel="stylesheet".*\n/gm;
      const all = html.match(styles);
      if (!all) throw new Error("The workbench's document names its styles in another way.");
      return html.replace(styles, "").replace("  </body>", () => `${all.join("")}  </body>`);
    },
  },
};

/** A busy machine builds slowly, and who starts the program can do nothing about it. */
const checks = { bundlerTimings: false };

export default defineConfig({
  root: "src",
  publicDir: false,
  plugins: [react(), assemblyScript(), windowDocuments, pageBridge, stylesAfterSign, notices()],
  // the support process's log file asks for it in the old way, and dies of a module's wrapper
  resolve: { alias: { moment: "moment/moment.js" } },
  worker: {
    format: "es",
    plugins: () => [assemblyScript()],
    rolldownOptions: { checks },
  },
  builder: {}, // `vite build` builds both environments below
  build: { rolldownOptions: { checks } },
  environments: {
    // dist/renderer/pages/<name>/index.html
    client: {
      build: {
        outDir: "../dist/renderer",
        emptyOutDir: true,
        target: "chrome140",
        chunkSizeWarningLimit: 2000,
        rolldownOptions: { input: pages, output: { codeSplitting: { groups: sharedScripts } } },
      },
    },
    // dist/main/<program>.js
    node: {
      consumer: "server",
      // bundled, since Node takes long to find and read the many files of packages; the two others
      // are loaded late, one has native parts
      resolve: { noExternal: true, external: packagesLoadedLate },
      build: {
        outDir: "../dist/main",
        emptyOutDir: true,
        target: "node20",
        ssr: true,
        sourcemap: true,
        rolldownOptions: {
          input: programs,
          output: { entryFileNames: "[name].js", chunkFileNames: "[name]-[hash].js" },
        },
      },
    },
  },
});
