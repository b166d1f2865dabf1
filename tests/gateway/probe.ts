import { build, type Rolldown } from "vite";

import type { WindowType } from "#common/windowType.ts";

import type { Program } from "../program.ts";

/** Makes a call of the gateway from the page. `failure`: the text that the caller got instead. */
export type CallInPage = (
  name: string,
  request?: object,
) => Promise<{ data?: unknown; failure?: unknown; took: number }>;

let script: Promise<string> | undefined;

/** Loads a window's page anew with the tests' own script in place of the page's. */
export async function loadProbe(program: Program, type: WindowType): Promise<CallInPage> {
  const page = await program.window(type);
  script ??= buildScript();
  const body = await script;
  const entry = await page.locator("script[type=module][src]").getAttribute("src");
  await page.route(/\/assets\/[^/]*\.js/, (route) =>
    route.fulfill({
      contentType: "text/javascript",
      body: route.request().url().endsWith(entry!) ? body : "", // the others are only loaded ahead
    }),
  );
  // a reload that main has not asked for counts as the host's wish to close the window
  const line = await program.hostOf(page);
  await line.evaluate((host, name) => host.post("reload-window", { type: name }), type);
  await page.waitForFunction("globalThis.probe", undefined, { timeout: 0 });
  return (name, request = {}) =>
    page.evaluate(`(async () => {
      const start = performance.now();
      const outcome = await probe.${name}(${JSON.stringify(request)}).then(
        (data) => ({ data }),
        (failure) => ({ failure }),
      );
      return { ...outcome, took: performance.now() - start };
    })()`);
}

async function buildScript(): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: "error",
    build: {
      write: false,
      target: "chrome140",
      rolldownOptions: { input: "tests/gateway/page/probe.ts", output: { codeSplitting: false } },
    },
  })) as Rolldown.RolldownOutput;
  return output[0].code;
}
