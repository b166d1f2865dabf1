import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { strToU8, zipSync } from "fflate";
import { expect, onTestFinished, test } from "vitest";

import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import { StoreKey } from "#common/storeKey.ts";
import { ResourceDownloader } from "#services/resourceDownloader.ts";

const quiet = { info() {}, warn() {}, error() {}, debug() {} };

async function setUp() {
  const archive = zipSync({
    "guide.png": strToU8("picture"),
    "__MACOSX/guide.png": strToU8("rubbish"),
    "parts/look.json": strToU8("{}"),
  });
  const seen: string[] = [];
  const state = { cutOff: false };
  const server = createServer(({ url = "" }, answer) => {
    seen.push(url);
    const body = url.includes("damaged") ? archive.subarray(0, 60) : archive;
    answer.setHeader("content-length", body.length);
    if (state.cutOff) answer.write(body.subarray(0, 20), () => answer.destroy());
    else answer.end(body);
  });
  await new Promise<void>((done) => server.listen(0, "127.0.0.1", done));
  const folder = mkdtempSync(join(tmpdir(), "downloads-"));
  onTestFinished(() => {
    server.close();
    rmSync(folder, { recursive: true });
  });
  const { downloaderStore } = openStores(memoryStoreFiles());
  return {
    folder,
    seen,
    state,
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    downloader: new ResourceDownloader(folder, downloaderStore, quiet as never),
    mapped: () => downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP) ?? {},
  };
}

test("an archive is fetched once, unpacked beside itself and recorded for each of its addresses", async () => {
  const { folder, seen, address, downloader, mapped } = await setUp();
  const url = `${address}/a/prop.zip`;
  await downloader.downloadFiles([url, "", "no address", url, `${url}?v=2`]);
  expect(seen).toEqual(["/a/prop.zip"]);
  const files = ["guide.png", "parts/look.json"].map((name) => join(folder, "a/prop", name));
  expect([mapped()[url]].flat()).toEqual(files);
  expect([mapped()[`${url}?v=2`]].flat()).toEqual(files);
});

test("what broke off half-way looks like no file and is fetched again", async () => {
  const { folder, seen, state, address, downloader, mapped } = await setUp();
  state.cutOff = true;
  await downloader.downloadFiles([`${address}/a/prop.mai`, `${address}/a/damaged.zip`]);
  state.cutOff = false;
  await downloader.downloadFiles([`${address}/a/damaged.zip`]);
  expect(readdirSync(join(folder, "a")).filter((name) => !name.includes(".part"))).toEqual([]);
  expect(mapped()).toEqual({});
  await downloader.downloadFiles([`${address}/a/prop.mai`]);
  expect(existsSync(join(folder, "a/prop/guide.png"))).toBe(true);
  expect(seen.filter((path) => path.endsWith(".mai"))).toHaveLength(3);
});

test("a full disk ends a download at once, and keeps nothing of it", async () => {
  const { folder, seen, address, downloader } = await setUp();
  mkdirSync(join(folder, "a"));
  symlinkSync("/dev/full", join(folder, "a/prop.mai.part"));
  await downloader.downloadFiles([`${address}/a/prop.mai`]);
  expect(seen).toHaveLength(1);
  expect(readdirSync(join(folder, "a"))).toEqual([]);
});

test("an archive whose folder or record was lost is completed from the disk", async () => {
  const { folder, seen, address, downloader, mapped } = await setUp();
  const url = `${address}/prop.zip`;
  await downloader.downloadFiles([url]);
  rmSync(join(folder, "prop"), { recursive: true });
  await downloader.downloadFiles([url]);
  expect([mapped()[url] ?? "none"].flat().every(existsSync)).toBe(true);
  expect(seen).toHaveLength(1);
});
