import { once } from "node:events";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

import { expect } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";

const titleOf = async (program: Program) =>
  (await program.window(WindowType.STREAMING)).locator("header").first().innerText();

test(
  "a newer version is fetched, checked, and runs from the next start on; a changed one never does",
  async ({ program }) => {
    await program.signIn();
    const isWished = () => program.stored("config")[StoreKey.ENABLE_SILENT_UPDATE];
    await expect.poll(isWished).toBe(true);
    const downloads = () =>
      readFileSync(join(program.folders.nativeLogs, "downloader_silent.log"), "utf8");

    await program.service("publishVersion", { version: "7.22.0" });
    await program.service("damageVersion");
    await program.end();
    await expect.poll(downloads).toContain("its digest differs");
    await program.start();
    await expect.poll(() => titleOf(program)).toContain("7.21.2");

    await program.service("publishVersion", { version: "7.23.0" });
    await program.end();
    await expect.poll(downloads).toContain("installed 7.23.0");
    await program.start();
    await expect.poll(() => titleOf(program)).toContain("7.23.0");
    expect(existsSync(join(program.folders.versions, "7.22.0"))).toBe(false);
    // links and second clicks are no starts that failed
    const chosen = () => readFileSync(join(program.folders.versions, "current.json"), "utf8");
    await expect.poll(chosen).toContain('"tries":0');
    await Promise.all([1, 2, 3].map(() => once(program.launch(), "exit")));
    expect(chosen()).toContain('"tries":0');
    await program.service("state"); // the one that came with it
  },
  RESTARTS,
);
