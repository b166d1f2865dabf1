import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readdirSync, rmSync, truncateSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";

import { afterAll, beforeAll, expect, test } from "vitest";

import { resolveSettings } from "#common/settings.ts";
import { makeKey, withKey } from "#platform/system/startKey.ts";
import {
  type ChildMessage,
  type Envelope,
  type FirstWords,
  ChildMessageType,
} from "#services/support/protocol.ts";

import { serveFiles } from "./fileServer.ts";

const pageOrigin = "http://localhost:18890";
const key = makeKey();
const data = mkdtempSync(join(tmpdir(), "support-"));
let child: ChildProcess;
let port = 0;
let origin: Awaited<ReturnType<typeof serveFiles>>;

/** The support process alone, in the place of the main process. */
beforeAll(async () => {
  origin = await serveFiles({
    "picture.png": { content: Buffer.from("picture") },
    "assets/panel/1.0.0/index.js": { content: Buffer.from("1.0.0") },
    "assets/panel/1.1.0/index.js": { content: Buffer.from("1.1.0") },
    "assets/panel/1.2.0/index.js": { content: Buffer.from("1.2.0") },
  });
  const settings = resolveSettings({ contentAddress: origin.address("").replace(/\/$/, "") });
  child = spawn(process.execPath, ["dist/main/support.js"], {
    env: { APP_DATA_PATH: data, APP_HOME: data },
    stdio: ["ignore", "inherit", "inherit", "ipc"],
  });
  child.send({ settings, pageOrigin, key } satisfies FirstWords);
  for (;;) {
    const [envelope] = (await once(child, "message")) as [Envelope<ChildMessage>];
    const message = envelope.type === "schema" && envelope.data;
    if (!message || message.type !== ChildMessageType.INIT_PORT) continue;
    port = message.data.port ?? 0;
    break;
  }
});

afterAll(async () => {
  const ended = once(child, "exit");
  child.disconnect();
  await ended; // with the channel to who started it
  rmSync(data, { recursive: true });
});

async function ask(path: string, headers: Record<string, string> = withKey(key)) {
  const asked = request({ host: "127.0.0.1", port, path, headers }).end();
  const [answer] = (await once(asked, "response")) as [import("node:http").IncomingMessage];
  return { status: answer.statusCode, body: await text(answer) };
}

test.each<[string, Record<string, string>, number]>([
  ["the main process", {}, 200],
  ["another program", { "x-workbench-key": "guessed" }, 403],
  ["a page of ours", { Origin: pageOrigin }, 200],
  ["a page of elsewhere", { Origin: "http://elsewhere.example" }, 403],
  ["its picture", { "Sec-Fetch-Site": "cross-site", Referer: "http://elsewhere.example/" }, 403],
  ["a name that leads here", { Host: "elsewhere.example" }, 403],
])("%s asking for a cookie's change is answered with %s", async (_who, headers, status) => {
  expect((await ask("/sync-cookie?COOKIE=", { ...withKey(key), ...headers })).status).toBe(status);
});

test("a process that does not exist gives no sign of life", async () => {
  const { body } = await ask("/healthReport?type=main&pid=4194999");
  expect(JSON.parse(body)).toEqual({ result: "fail", message: "type or pid error" });
});

test("a file is served also when its origin is down, a page module in its last version", async () => {
  const download = (name: string, type = "") =>
    ask(`/download?type=${type}&url=${encodeURIComponent(origin.address(name))}`);
  expect((await download("picture.png")).body).toBe("picture");
  for (const version of ["1.0.0", "1.1.0", "1.2.0"]) {
    const { body } = await download(`assets/panel/${version}/index.js`, "micro-module");
    expect(body).toBe(version);
  }
  const kept = join(data, "Support/download/micro-module/assets_panel");
  expect(readdirSync(kept).toSorted()).toEqual(["1.1.0", "1.2.0"]);
  truncateSync(join(kept, "1.2.0/index.js")); // as a power cut may leave it
  expect((await download("assets/panel/1.2.0/index.js", "micro-module")).body).toBe("1.2.0");
  origin.close();
  expect((await download("picture.png")).body).toBe("picture");
  expect((await download("assets/panel/1.3.0/index.js", "micro-module")).body).toBe("1.2.0");
  expect(JSON.parse((await download("other.png")).body)).toMatchObject({ result: "fail" });
});
