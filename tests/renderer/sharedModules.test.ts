/*
 * Checks in the windows of one running program what its pages have in common: error reports,
 * requests between windows, module addresses, tours and the title bar. What a page does not offer
 * by itself is built from `page/modules.ts` into one script, which `withModules` injects, so that
 * functions evaluated there can use the global `shared`. The tests share one program and one
 * sign-in through `workbenchOf`; windows, published content and page scripts can therefore outlast
 * the test that brought them.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { build } from "vite";
import { beforeAll, expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, soon, test } from "../program.ts";
import type { Shared } from "./page/modules.ts";

/**
 * For the type checker alone: the name exists in a page after `withModules`, never in the test's
 * own process, so it may be used just inside functions given to `evaluate`.
 */
declare const shared: Shared;

/** `page/modules.ts` as one script. */
let modules = "";
beforeAll(async () => {
  const built = await build({
    configFile: false,
    logLevel: "error",
    define: { "process.env.NODE_ENV": '"production"' },
    build: {
      write: false,
      target: "chrome140",
      lib: { entry: "tests/renderer/page/modules.ts", formats: ["iife"], name: "modules" },
    },
  });
  // With `write: false` the result stays in memory, and a library build answers with a list, one
  // entry per format. Here that is the single iife, whose first chunk holds the whole script.
  const [{ output }] = built as unknown as [{ output: [{ code: string }] }];
  modules = output[0].code;
});

let signingIn: Promise<void> | undefined;

/** The workbench of the host, who signs in once. */
async function workbenchOf(program: Program): Promise<Page> {
  // The promise is kept, not its outcome, so a second caller joins a sign-in that is still under
  // way. A failed one is kept too and fails the later tests of this file.
  signingIn ??= program.signIn();
  await signingIn;
  await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
  return program.window(WindowType.STREAMING);
}

/** A window's page that offers `shared`. */
async function withModules(program: Program, page: Page): Promise<Page> {
  await page.evaluate(
    (host) => {
      globalThis.workbenchShell = host; // the page's own line to main
    },
    await program.shellOf(page),
  );
  // The script sets `shared` on the page's global object. A reload discards it, and the page must
  // then be given its modules again.
  await page.addScriptTag({ content: modules });
  return page;
}

/** A quiet window beside the workbench. */
async function open(program: Program, type: WindowType): Promise<Page> {
  const host = await program.shellOf(await workbenchOf(program));
  await host.evaluate((line, name) => line.post("open-window", { type: name }), type);
  return program.window(type);
}

test("an uncaught error of a page is told to the tracker and stands in the log, each once", async ({
  program,
}) => {
  const page = await open(program, WindowType.ABOUT);
  // Thrown from a timer, the error has no caller and reaches the page's handler for uncaught
  // errors. Thrown directly, it would reject `evaluate` and land in the test instead.
  const throwLater = (message: string) =>
    page.evaluate(
      (text) =>
        void setTimeout(() => {
          throw new Error(text);
        }),
      message,
    );
  const records = async (message: string) =>
    (await program.service("records", {}))
      .flatMap(({ events }) => events)
      .filter((event) => JSON.stringify(event).includes(message));

  await throwLater("the lamp is out");
  await expect.poll(() => records("the lamp is out")).toHaveLength(2); // the error and its log line
  expect(await records("the lamp is out")).toContainEqual(
    expect.objectContaining({ event: "error", version: "7.21.2" }),
  );
  const lines = () =>
    readdirSync(program.folders.logs)
      .map((file) => readFileSync(join(program.folders.logs, file), "utf8"))
      .join("\n");
  await expect.poll(() => lines().match(/Error: the lamp is out/g)?.length).toBeGreaterThan(0);

  // with the tracker out of reach nothing feeds on itself
  let asked = 0;
  await page.route(/errors\./, (route) => {
    asked++;
    return route.abort();
  });
  await throwLater("and nobody hears");
  // Two requests again, for the error and its log line. If a failed request were itself reported,
  // the count would go on climbing, which the second after this gives it time to do.
  await expect.poll(() => asked).toBe(2);
  await page.waitForTimeout(1000);
  expect(asked).toBe(2);
});

test("windows ask each other: answers, failures, and a window that goes before it answers", async ({
  program,
}) => {
  const workbench = await withModules(program, await workbenchOf(program));
  const about = await withModules(program, await open(program, WindowType.ABOUT));
  // Turns a refusal into its message, so `answer` holds either the handler's value or the error's
  // text. The time is taken inside the page and leaves out the way between test and browser.
  const ask = (event: string, data: unknown[], timeout = soon.timeout) =>
    workbench.evaluate(
      async ([name, values, type, patience]) => {
        const request = { windowParams: [type] as [string], data: values, timeout: patience };
        const began = Date.now();
        const answer = await shared.messenger
          .invokeTo(name, request)
          .catch((error: Error) => error.message);
        return { answer, time: Date.now() - began };
      },
      [event, data, WindowType.ABOUT, timeout] as const,
    );

  await about.evaluate(() => {
    shared.messenger.handle("double", (_, [value]: [number]) => value * 2);
    shared.messenger.handle("fail", () => Promise.reject(new Error("no such font")));
    shared.messenger.handle("sleep", () => {
      document.title = "asleep";
      // Never settles, so the asking window can be freed by its own time limit alone. The title
      // set before it shows the test that the request has arrived.
      return new Promise(() => {});
    });
  });
  expect((await ask("double", [21])).answer).toBe(42);
  expect((await ask("fail", [])).answer).toBe("no such font");

  // Left unawaited, as the other window has to be closed while the question is open; closing it
  // before the title changes would test a missing window instead.
  const waiting = ask("sleep", [], 1500);
  await expect.poll(() => about.title()).toBe("asleep");
  await (
    await program.shellOf(about)
  ).evaluate((line, type) => line.post("close-window", { type }), WindowType.ABOUT);
  const { answer, time } = await waiting;
  expect(answer).toBe("Request sleep timed out after 1500ms");
  expect(time).toBeGreaterThan(1400);
  await expect.poll(() => program.isOpen(WindowType.ABOUT)).toBe(false);
  // With no such window left the request fails at once with a message of its own, unlike the one
  // above, which ran into its limit.
  expect((await ask("double", [21])).answer).toBe("未找到对应的 WebContents");
});

test("the grey version of a page module goes to listed users alone", async ({ program }) => {
  const page = await withModules(program, await workbenchOf(program));
  const module = {
    version: "1.0.0",
    greyVersion: "1.1.0",
    greyUsers: ["2207735106"],
    versionPlaceholder: "{version}",
    envPlaceholder: "{env}",
    url: ["https://{env}cdn.test/{version}/ending.js"],
  };
  await program.service("publish", { name: "modules", content: { "zdv-ending": module } });
  const addresses = (user: string) =>
    page.evaluate((id) => shared.moduleAddresses("zdv-ending", id), user);
  // The listed user gets `greyVersion`, so {version} becomes 1.1.0; the next number is not listed
  // and gets 1.0.0. In both, {env} is replaced by nothing, which leaves cdn.test as the host.
  expect(await addresses("2207735106")).toEqual(["https://cdn.test/1.1.0/ending.js"]);
  expect(await addresses("2207735107")).toEqual(["https://cdn.test/1.0.0/ending.js"]);
});

const step = (dataAttributeId: string, order: number) => ({
  dataAttributeId,
  type: "tour",
  order,
  isAsync: order === 3,
  tourConfig: { title: `关于 ${dataAttributeId}` },
});

test("a published tour leads a new host through the workbench once, to a late element too", async ({
  program,
}) => {
  const order = ["director-panel", "live-toolbox-container", "late"];
  // Published as 3, 1, 2 on purpose: the tour must follow `order`, not the place in the list. The
  // third is marked `isAsync` by `step`, as its element does not exist yet.
  const data = [step(order[2]!, 3), step(order[0]!, 1), step(order[1]!, 2)];
  const tourGuides = [{ minVersion: "7.0.0", data }];
  await program.service("publish", {
    name: "guides",
    content: { data: [{ pageId: WindowType.STREAMING, tourGuides }] },
  });
  const page = await workbenchOf(program);
  // The line to main is fetched for every reload, since a handle dies with the document it came
  // from.
  const loadAnew = async () => {
    const line = await program.shellOf(page);
    await line.evaluate((host, type) => host.post("reload-window", { type }), WindowType.STREAMING);
  };
  await loadAnew();
  await page.getByText("关于 director-panel").waitFor();
  await page.getByText("下一步 1/3").click();
  await page.getByText("关于 live-toolbox-container").waitFor();
  await page.screenshot({ path: "test-results/tour.png" });
  await page.getByText("下一步 2/3").click();
  // Added after the second step is done, so the tour must be waiting for its target rather than
  // have looked once and given up.
  await page.evaluate(() => {
    const late = document.createElement("div");
    late.dataset["guideTarget"] = "late";
    Object.assign(late.style, {
      position: "fixed",
      inset: "500px 300px 200px",
      background: "#444",
    });
    document.body.append(late);
  });
  await page.getByText("关于 late").waitFor();
  await page.getByText("完成").click();

  // The same guides are still published, so a tour that stays away now does so because it was
  // finished.
  await loadAnew();
  await page.getByRole("button", { name: "创建场次" }).waitFor();
  await page.waitForTimeout(3000); // the guides are asked for when the page has nothing else to do
  expect(await page.getByText("关于 director-panel").count()).toBe(0);
});

test("a title bar steers its window", async ({ program }) => {
  const page = await open(program, WindowType.SYSTEM_CONFIG);
  const maximize = page.getByRole("button", { name: "最大化" }).first();
  const before = await page.evaluate(() => innerWidth);
  await maximize.click();
  await page.getByRole("button", { name: "还原" }).first().waitFor();
  await expect.poll(() => page.evaluate(() => innerWidth)).toBeGreaterThan(before);
  await page.getByRole("button", { name: "还原" }).first().click();
  // The locator looks the button up anew at each use; that it is found under its first name again
  // shows the window has been restored.
  await maximize.waitFor();
});
