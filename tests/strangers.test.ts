import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

import { expect, onTestFinished } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";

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

test("a foreign page inside a window reaches neither bridge, cookies nor files", async ({
  program,
}) => {
  const server = createServer((_request, response) => {
    response.setHeader("Content-Type", "text/html").end("<!doctype html><p>foreign</p>");
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  await new Promise((resolve) => server.once("listening", resolve));
  const { port } = server.address() as AddressInfo;

  const page = await program.window(WindowType.LOGIN);
  const { origin } = new URL(page.url());
  // the second one is of the same site as our pages, and so shares their process
  for (const address of [`http://127.0.0.1:${port}/`, `http://localhost:${port}/`]) {
    await page.evaluate(`new Promise((resolve) => {
      const frame = document.createElement("iframe");
      frame.src = ${JSON.stringify(address)};
      frame.onload = resolve;
      document.body.append(frame);
    })`);
    const frame = page.frames().find((each) => each.url() === address);
    expect(await frame?.evaluate(`${PROBE}(${JSON.stringify(origin)})`)).toEqual([]);
  }
  expect(program.process?.exitCode).toBeNull();
});

test("another program on the machine gets nothing from the page server", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  const { port } = new URL(page.url());
  for (const path of ["/streaming.html", "/__file/etc/passwd", "/__call", "/"])
    for (const headers of [{}, { Origin: `http://localhost:${port}` }]) {
      const answer = await fetch(`http://127.0.0.1:${port}${path}`, { headers });
      expect([answer.status, await answer.text()]).toEqual([403, ""]);
    }
});
