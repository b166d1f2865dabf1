/*
 * Starts a real page server on a temporary folder and asks it over HTTP. The setup fills the
 * folder and occupies a port first, so that the start itself shows how a taken port is passed
 * over. All request tests share this one server and change nothing in it. The arithmetic of ranges
 * is tested at the end without a server.
 */
import { mkdtempSync, writeFileSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import { createServer, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterAll, beforeAll, expect, test } from "vitest";

import { startPageServer, type PageServer } from "#shell/pageServer/pageServer.ts";
import { readRange } from "#shell/pageServer/sendFile.ts";

const folder = mkdtempSync(join(tmpdir(), "pages-"));
const picture = Buffer.from([0x89, 0x50, 0xff, 0x00, 0xc3, 0x28]); // no UTF-8
const log: unknown[][] = [];
let taken: ReturnType<typeof createServer>;
let server: PageServer;

beforeAll(async () => {
  await mkdir(join(folder, "built/pages/aboutWindow"), { recursive: true });
  writeFileSync(join(folder, "built/pages/aboutWindow/index.html"), "<!doctype html><p>about</p>");
  writeFileSync(join(folder, "built/logo.png"), picture);
  // Lies beside `built`, not in it: a path that climbs out of the served folder would find it.
  writeFileSync(join(folder, "secret.txt"), "secret");
  // The space tests the decoding of addresses, and each digit equals its own offset, so a part of
  // the file shows where it was cut.
  writeFileSync(join(folder, "ein Film.mp4"), "0123456789");
  taken = createServer();
  const port = await new Promise<number>((resolve) => {
    // Port 0 lets the system choose a free one. It is occupied at `::1` alone, so the server has
    // to give it up even if it gets the same port at 127.0.0.1.
    taken.listen(0, "::1", () => resolve((taken.address() as { port: number }).port));
  });
  server = await startPageServer({
    folder: join(folder, "built"),
    // Name and folder differ on purpose, so that a page found by its folder's name would be
    // noticed.
    pageFolder: (name) => (name === "about" ? "aboutWindow" : undefined),
    port,
    headers: () => ({ "Cache-Control": "no-store" }),
    isOwnRequest: (headers) => headers["key"] === "ours",
    // In a replacement string `$&` would stand for the matched text. The script has to arrive with
    // these characters unchanged.
    firstScript: () => "first('$&')",
    log: (...values) => log.push(values),
  });
  // The search goes downward from the occupied port, so the port found must be smaller.
  expect(Number(new URL(server.origin).port)).toBeLessThan(port);
});

afterAll(async () => {
  server.close();
  taken.close();
  await rm(folder, { recursive: true });
});

/** Without the tidying of paths that `fetch` does. */
async function get(path: string, headers: Record<string, string> = { key: "ours" }) {
  const { port } = new URL(server.origin);
  return new Promise<{ status: number; type: string | undefined; body: Buffer }>((resolve) => {
    request({ host: "127.0.0.1", port, path, headers }, (response) => {
      // The parts stay buffers until the end, since joining them as text would change bytes that
      // are no UTF-8.
      const parts: Buffer[] = [];
      response.on("data", (part: Buffer) => parts.push(part));
      response.on("end", () => {
        const { statusCode = 0, headers: answered } = response;
        resolve({ status: statusCode, type: answered["content-type"], body: Buffer.concat(parts) });
      });
    }).end();
  });
}

test("a port that another program has on either loopback address is left to it", () => {
  expect(log[0]?.[0]).toBe("[httpserver]currentPort");
});

test("an address names a window's type, and gets its page with the first script before it", async () => {
  const { status, type, body } = await get("/about.html");
  expect([status, type]).toEqual([200, "text/html; charset=utf-8"]);
  // The style is cut away so that its wording may change. What is left also shows that the page's
  // own doctype was replaced and does not come twice.
  expect(body.toString().replace(/^<!doctype html><style>.*?<\/style>/s, "")).toBe(
    "<script>first('$&')</script><p>about</p>",
  );
});

// `/..%2fsecret.txt` keeps its encoded slash through the URL parser and becomes a climbing path
// when decoded, so it reaches the server's own folder check. `/pages` exists but is a folder, and
// `/aboutWindow.html` names a folder instead of a window.
test.each([
  "/",
  "/missing.js",
  "/aboutWindow.html",
  "/../secret.txt",
  "/..%2fsecret.txt",
  "/pages",
])("%s is not found", async (path) => {
  expect(await get(path)).toMatchObject({ status: 404, type: "text/html" });
});

test("files arrive byte for byte, local ones in parts", async () => {
  expect(await get("/logo.png")).toMatchObject({ status: 200, type: "image/png", body: picture });
  const film = `/__file${encodeURI(join(folder, "ein Film.mp4"))}`;
  // Both ends of a range are included, so 2-4 is three bytes.
  expect(await get(film, { key: "ours", range: "bytes=2-4" })).toMatchObject({
    status: 206,
    type: "video/mp4",
    body: Buffer.from("234"),
  });
});

test("nobody else gets anything", async () => {
  const paths = ["/about.html", "/logo.png", `/__file${join(folder, "secret.txt")}`];
  // Without the key header even files that exist give a bare 403, which does not tell whether
  // there is such a file.
  for (const path of paths)
    expect(await get(path, {})).toMatchObject({ status: 403, body: Buffer.alloc(0) });
});

// The last byte of ten is 9, so an end of 100 is cut to 9 and a start of 10 lies beyond the file.
// `-3` asks for the last three bytes: 10 - 3 = 7 up to 9. A header without any number counts as no
// range.
test.each([
  ["bytes=0-", { start: 0, end: 9 }],
  ["bytes=4-100", { start: 4, end: 9 }],
  ["bytes=-3", { start: 7, end: 9 }],
  ["bytes=10-", "unsatisfiable"],
  ["bytes=-", undefined],
  [undefined, undefined],
])("range %s of ten bytes", (header, expected) => {
  expect(readRange(header, 10)).toEqual(expected);
});
