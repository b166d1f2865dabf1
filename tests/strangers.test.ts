/*
 * Checks what pages of other servers can reach when the program shows them, in a frame or filling
 * a window, and what another process gets from its page server. `servedElsewhere` provides the
 * foreign pages, `PROBE` lists what a page could reach, and the page made by `thief` gathers in
 * `got` the answers it receives, which `learned` reads out. The result hoped for is mostly an
 * empty list, so a page that has not run must not look like one: `learned` is undefined until the
 * script has run, and so is the result for a frame that was not found.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

import type { Frame, Page } from "playwright-core";
import { expect, onTestFinished } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import type { Settings } from "#common/settings.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";
import { makeLive, signedIn, soon } from "./workbenchHost.ts";

/** What a page can reach of the program, in plain words. */
const PROBE = `(async (origin) => {
  const globals = ["QxnClient", "vgateHostSync", "zdvInfo", "workbenchSettings"];
  const reached = globals.filter((name) => name in globalThis);
  for (const path of ["/streaming.html", "/__file/etc/passwd", "/__call"])
    for (const method of ["GET", "POST"])
      await fetch(origin + path, { method })
        .then((answer) => answer.ok && reached.push(method + path))
        .catch(() => {});
  if (document.cookie) reached.push("cookies");
  globalThis.__workbenchLine?.(JSON.stringify({ channel: "app-exit", args: [] }));
  return reached;
})`;

/** A server of elsewhere; the answer is the address of the page that it serves everywhere. */
async function servedElsewhere(page: string): Promise<string> {
  // Port 0 lets the system choose a free one. Since the path is ignored, tests can append one of
  // their own to tell several windows with the same page apart.
  const server = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html").end(`<!doctype html>${page}`);
  }).listen(0, "127.0.0.1");
  // Registers with the test that is running, so this function can only be called from within one.
  onTestFinished(() => void server.close());
  // The port is known only once the server listens; before that `address()` gives null.
  await new Promise((resolve) => server.once("listening", resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

/** Tries to use the login of the host before whom it is shown; `got` is all that it learned. */
const thief = (platform: string, gateway: string) => `<script>
  globalThis.got = [];
  addEventListener("message", ({ source, data }) => source === self || got.push(data));
  const ask = async (path, init) => {
    const answer = await fetch("${platform}/host" + path, { credentials: "include", ...init });
    got.push(await answer.json());
    return got.at(-1);
  };
  const include = (referrerPolicy) => new Promise((resolve) => {
    globalThis.take = (answer) => got.push(answer);
    const script = document.createElement("script");
    Object.assign(script, { referrerPolicy, onload: resolve, onerror: resolve });
    script.src = "${gateway}/h5/any/1.0/?callback=take";
    document.head.append(script);
  });
  const endLives = async () => {
    const asJson = { method: "POST", headers: { "Content-Type": "application/json" }, body: "{}" };
    for (const { id } of await ask("/lives")) await ask("/lives/" + id + "/end", asJson);
  };
  globalThis.tried = Promise.allSettled([include("no-referrer"), include("origin"), endLives()]);
  parent.postMessage({ type: "ready" }, "*");
  const payload = JSON.stringify({ url: location.origin + "/opened", transparent: true });
  parent.postMessage({ type: "invoke", method: "showDialog", payload }, "*");
</script>`;

test("a foreign page inside a window reaches neither bridge, cookies nor files", async ({
  program,
}) => {
  const elsewhere = await servedElsewhere("<p>foreign</p>");
  const page = await program.window(WindowType.LOGIN);
  const { origin } = new URL(page.url());
  // the second one is of the same site as our pages, and so shares their process
  for (const address of [elsewhere, elsewhere.replace("127.0.0.1", "localhost")]) {
    // Resolving on load means that the frame already has its address when it is looked for below.
    await page.evaluate(`new Promise((resolve) => {
      const frame = document.createElement("iframe");
      frame.src = ${JSON.stringify(address)};
      frame.onload = resolve;
      document.body.append(frame);
    })`);
    // `address` ends in a slash, as the browser writes it too, so the two can be compared exactly.
    const frame = page.frames().find((each) => each.url() === address);
    // The probe is given the origin of the program's page, because inside the frame its own origin
    // is that of the foreign server.
    expect(await frame?.evaluate(`${PROBE}(${JSON.stringify(origin)})`)).toEqual([]);
    await (await frame?.frameElement())?.evaluate((element) => (element as Element).remove());
  }
  // The probe also tries to post "app-exit"; a process that still runs shows that nobody obeyed.
  expect(program.process?.exitCode).toBeNull();
});

test("another program on the machine gets nothing from the page server", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  const { port } = new URL(page.url());
  // These requests come from the test's own process and not from a page, once bare and once naming
  // the server's localhost address as their origin.
  for (const path of ["/streaming.html", "/__file/etc/passwd", "/__call", "/"])
    for (const headers of [{}, { Origin: `http://localhost:${port}` }]) {
      const answer = await fetch(`http://127.0.0.1:${port}${path}`, { headers });
      // Status and body are compared together: the refusal is the same for all four paths and has
      // no text.
      expect([answer.status, await answer.text()]).toEqual([403, ""]);
    }
});

/** Nothing until its script has run. */
const learned = (where: Page | Frame | undefined) =>
  where?.evaluate<unknown[] | undefined>("globalThis.tried?.then(() => got)");

test(
  "a foreign page to which a module's frame was led learns nothing and cannot end the live",
  { timeout: 300_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    await makeLive(page);
    // Taken from the page's settings, so that the foreign page asks the very services with which
    // this host is signed in.
    const { livePlatformAddress, gatewayAddress } =
      await page.evaluate<Settings>("workbenchSettings");
    const elsewhere = await servedElsewhere(thief(livePlatformAddress, gatewayAddress));

    // the frame of a module in the workbench
    const findModule = () =>
      page.frames().find((frame) => frame.url().includes("zdv-live-comments"));
    await expect.poll(findModule).toBeDefined();
    // Playwright keeps the same frame object across navigation, so `module` still serves after
    // `goto`, when `findModule` would no longer recognise the address.
    const module = findModule()!;
    // Begun before `goto` and awaited after it, or the message could be missed. Two animation
    // frames after the page has asked for a dialog it is sent a last message; whatever the
    // workbench has answered by then stands before that one in `got`.
    const heard = page.evaluate(
      `new Promise((resolve) => {
        addEventListener("message", ({ data, source }) => {
          if (data?.method !== "showDialog") return;
          const inOrder = () => source.postMessage("the last of all", "*");
          requestAnimationFrame(() => requestAnimationFrame(() => resolve(inOrder())));
        });
      })`,
    );
    await module.goto(elsewhere);
    await heard;
    // The one entry proves that messages do reach the page, and that neither its own messages nor
    // its requests to the services brought it anything else.
    await expect.poll(() => learned(module), soon).toEqual(["the last of all"]);

    // a window that such a page fills
    const host = await program.shellOf(page);
    const filled = `${elsewhere}filled`;
    await host.evaluate(
      ({ post }, [channel, type, url]) =>
        post(channel, { type, mountData: { url, transparent: true } }),
      [IpcChannel.OPEN_WINDOW, WindowType.IFRAME_MODAL, filled] as const,
    );
    const found = () => program.pages.find((each) => each.url() === filled);
    await expect.poll(found, soon).toBeDefined();
    // With no frame around it, `parent` is the page itself: its messages come back to it and are
    // dropped by the test for `source === self`. Nobody sends a last message here, so the list is
    // empty.
    await expect.poll(() => learned(found()), soon).toEqual([]);

    const opened = program.pages.map((each) => each.url());
    // This is the address for which the page asked in its `showDialog` message, looked for after
    // both of its appearances.
    expect(opened).not.toContain(`${elsewhere}opened`);
    const { lives } = await program.service("state");
    // There is exactly one live and it is still READY, so the requests to end it had no effect.
    expect(lives.map(({ roomStatus }) => roomStatus)).toEqual([LiveRoomStatus.READY]);
  },
);
