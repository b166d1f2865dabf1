import { mkdtempSync, readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { build, type InlineConfig } from "vite";
import { vi } from "vitest";

import { isMarketplaceDomain } from "#common/settings.ts";
import { Chromium } from "#platform/desktop/main/chromium.ts";
import type { Desktop, DesktopWindow } from "#platform/desktop/main/contract.ts";
import { startDesktop } from "#platform/desktop/main/desktop.ts";
import { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { sendFile } from "#shell/pageServer/sendFile.ts";

import { openDisplay } from "../display.ts";

/** The desktop layer alone, with a page that hands its side of it to the tests. */
export interface ProbeDesktop {
  desktop: Desktop;
  stores: StoreFiles;
  folder: string;
  origin: string;
  problems: string[];
  /** From now on the browser's own requests for scripts are cut off, as when the network changes. */
  cutScripts(isCut: boolean): void;
  /** Opens a window on the probe page and waits until it speaks; one that is to be seen can be pressed, too. */
  open(options?: Partial<Parameters<Desktop["createWindow"]>[0]>): Promise<DesktopWindow>;
  stop(): Promise<void>;
}

export interface ProbeOptions {
  headless: boolean;
  /** The screen's window manager, as a command. */
  manager?: readonly [string, ...string[]];
  /** For Chromium, beside the program's own. */
  switches?: readonly string[];
  /** How the probe page is built, and what else is served. */
  pages?: InlineConfig;
}

export async function startProbeDesktop(options: ProbeOptions): Promise<ProbeDesktop> {
  const { headless, manager, switches = [], pages = { root: "tests/desktop/page" } } = options;
  const folder = mkdtempSync(join(tmpdir(), "desktop-"));
  await build({
    configFile: false,
    logLevel: "error",
    ...pages,
    build: { ...pages.build, outDir: join(folder, "page"), target: "chrome140" },
  });
  const display = headless ? undefined : await openDisplay(undefined, manager);
  if (display) process.env["DISPLAY"] = display.name;

  let desktop: Desktop | undefined;
  let areCut = false;
  const server = createServer((request, response) => {
    if (areCut && request.headers["sec-fetch-dest"] === "script") {
      request.socket.destroy();
      return;
    }
    if (request.url?.startsWith("/__file/")) {
      void sendFile(decodeURIComponent(request.url.slice("/__file".length)), request, response);
      return;
    }
    const path = request.url === "/" ? "/index.html" : (request.url ?? "");
    const isPage = path.endsWith(".html");
    if (!desktop || (isPage && !desktop.isOwnRequest(request.headers))) {
      response.writeHead(403).end();
      return;
    }
    try {
      const content = readFileSync(join(folder, "page", path));
      const type = isPage ? "text/html" : "text/javascript";
      response.writeHead(200, { "content-type": type, ...(isPage && desktop.pageHeaders) });
      response.end(
        isPage
          ? content.toString().replace("<head>", `<head><script>${desktop.firstScript()}</script>`)
          : content,
      );
    } catch {
      response.writeHead(404).end();
    }
  });
  await new Promise<void>((resolve) => {
    server.listen(0, "127.0.0.1", resolve);
  });
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`;

  const problems: string[] = [];
  const stores = new StoreFiles({
    folder,
    onProblem: (store, problem) => problems.push(`${store}: ${problem}`),
  });
  const chromiumOptions = { profile: join(folder, "chromium"), headless, switches };
  desktop = await startDesktop({
    chromium: new Chromium(chromiumOptions),
    chromiumOptions,
    origin,
    folder,
    stores,
    isService: isMarketplaceDomain,
    onProblem: (what, error) => problems.push(`${what}: ${String(error)}`),
  });
  const running = desktop;
  return {
    desktop,
    stores,
    folder,
    origin,
    problems,
    cutScripts(isCut) {
      areCut = isCut;
    },
    async open(windowOptions = {}) {
      const window = running.createWindow({ width: 500, height: 350, ...windowOptions });
      const speaks = new Promise<void>((resolve) => {
        const end = running.messages.on("probe-ready", ({ id }) => {
          if (id !== window.id) return;
          end();
          resolve();
        });
      });
      window.load(`${origin}/`);
      await speaks;
      if (windowOptions.show === false) return window;
      await window.run("new Promise((resolve) => requestAnimationFrame(() => resolve(0)))");
      if (!headless) await vi.waitUntil(() => window.isFocused, 60_000);
      return window;
    },
    async stop() {
      await running.close();
      server.closeAllConnections();
      server.close();
      await display?.stop();
      await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
}
