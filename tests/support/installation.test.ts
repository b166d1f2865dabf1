import { spawn } from "node:child_process";
import { createHash, randomBytes } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { zipSync } from "fflate";
import { expect, test } from "vitest";

import {
  chooseVersion,
  countTry,
  isGivenUp,
  newerVersion,
} from "#platform/system/installedVersions.ts";

import { serveFiles } from "./fileServer.ts";

const FILES = 400;

test(
  "killed at any moment, an installation leaves a whole program",
  { timeout: 120_000 },
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "installation-"));
    const versions = join(folder, "versions");
    const content: Record<string, Uint8Array> = {
      "package.json": Buffer.from('{"version":"2.0.0"}'),
    };
    for (let file = 1; file < FILES; file++) content[`dist/${file}.js`] = randomBytes(2000);
    const archive = Buffer.from(zipSync(content, { level: 0 }));
    const sha512 = createHash("sha512").update(archive).digest("base64");
    const feed = { version: "2.0.0", files: [{ url: "/2.0.0.zip", size: archive.length, sha512 }] };
    const origin = await serveFiles({
      "api/open/latest.yml": { content: Buffer.from(JSON.stringify(feed)) },
      "2.0.0.zip": { content: archive, pace: 3 },
    });
    const install = () =>
      spawn(process.execPath, ["dist/main/silentDownloader.js", "-currentversion", "1.0.0"], {
        env: {
          WORKBENCH_UPDATE_ADDRESS: origin
            .address("")
            .replace(/\/$/, "")
            .replace("127.0.0.1", "localhost"),
          UPDATES_FOLDER: join(folder, "updates"),
          VERSIONS_FOLDER: versions,
          LOGS_FOLDER: folder,
        },
      });
    const installedFiles = () => {
      const program = newerVersion(versions, () => "1.0.0");
      return program && readdirSync(program, { recursive: true }).length;
    };

    let kills = 0;
    for (let step = 0; installedFiles() === undefined; step++) {
      const child = install();
      const ended = once(child, "exit");
      await Promise.race([ended, sleep(10 * 1.2 ** step)]);
      if (child.kill("SIGKILL")) kills++;
      await ended;
      expect(installedFiles() ?? FILES + 1).toBe(FILES + 1); // with the folder "dist"
    }
    expect(kills).toBeGreaterThan(3);

    // a version that never gets so far as to show a window is given up
    chooseVersion(versions, "2.0.0");
    const starts = Array.from({ length: 4 }, () => {
      const isChosen = newerVersion(versions, () => "1.0.0") !== undefined;
      countTry(versions, () => (isChosen ? "2.0.0" : "1.0.0"));
      return isChosen;
    });
    expect(starts).toEqual([true, true, true, false]);
    expect(isGivenUp(versions, "2.0.0")).toBe(true);
    await once(install(), "exit");
    expect(installedFiles()).toBe(undefined); // the same package
    rmSync(join(folder, "updates"), { recursive: true });
    await once(install(), "exit");
    expect(installedFiles()).toBe(FILES + 1); // it was published anew
    origin.close();
    rmSync(folder, { recursive: true });
  },
);
