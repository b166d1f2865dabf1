import type { Page } from "playwright-core";
import { build, type Rolldown } from "vite";

import { WindowType } from "#common/windowType.ts";

import type { Program } from "../program.ts";

/** Makes a call of the gateway from the page. `failure`: the text that the caller got instead. */
export type CallInPage = (
  name: string,
  request?: object,
) => Promise<{ data?: unknown; failure?: unknown; took: number }>;

/** Opens a window that makes no calls of its own, with the gateway's client in it. */
export async function openProbe(program: Program): Promise<{ page: Page; call: CallInPage }> {
  const workbench = await program.shellOf(await program.window(WindowType.STREAMING));
  const type = WindowType.ABOUT;
  await workbench.evaluate((host, name) => host.post("open-window", { type: name }), type);
  const page = await program.window(type);
  await page.evaluate(
    (host) => {
      globalThis.workbenchShell = host; // the page's own line to main
      Object.assign(globalThis, { lib: {} }); // its own gateway client gives way to the probe's
    },
    await program.shellOf(page),
  );
  await page.addScriptTag({ type: "module", content: await buildScript() });
  await page.waitForFunction("globalThis.probe");
  const call: CallInPage = (name, request = {}) =>
    page.evaluate(`(async () => {
      const start = performance.now();
      const outcome = await probe.${name}(${JSON.stringify(request)}).then(
        (data) => ({ data }),
        (failure) => ({ failure }),
      );
      return { ...outcome, took: performance.now() - start };
    })()`);
  return { page, call };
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
