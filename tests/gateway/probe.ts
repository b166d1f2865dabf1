import type { Page } from "playwright-core";
import { build, type Rolldown } from "vite";

/** Makes a call of the gateway from the page. `failure`: the text that the caller got instead. */
export type CallInPage = (
  name: string,
  request?: object,
) => Promise<{ data?: unknown; failure?: unknown; took: number }>;

let script: Promise<string> | undefined;

/** Loads a window's page anew with the tests' own script in place of the page's. */
export async function loadProbe(page: Page): Promise<CallInPage> {
  script ??= buildScript();
  const body = await script;
  await page.route(/\/assets\/[^/]*\.js/, (route) =>
    route.fulfill({ contentType: "text/javascript", body }),
  );
  await page.reload();
  await page.waitForFunction("globalThis.probe");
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
