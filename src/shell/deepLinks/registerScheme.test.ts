/*
 * Registers the scheme for real with the desktop's own tools, then opens a link and reads back
 * which arguments the registered script was started with.
 */
import { execFile } from "node:child_process";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import { afterEach, expect, test, vi } from "vitest";

import { createLogger } from "#common/logger.ts";
import { registerScheme } from "#shell/deepLinks/registerScheme.ts";

afterEach(() => vi.unstubAllEnvs());

test("a desk that knows no quotes in a program's entry starts it with the whole link", async () => {
  const home = await mkdtemp(join(tmpdir(), "links-"));
  const script = join(home, "main.mjs");
  const took = join(home, "took.json");
  const write = `import { writeFileSync } from "node:fs";
    writeFileSync(${JSON.stringify(took)}, JSON.stringify(process.argv.slice(2)));`;
  await writeFile(script, write);
  // Child processes inherit these variables, so the entry and the choice of default program land
  // in the temporary folder and not in the user's own settings.
  vi.stubEnv("XDG_DATA_HOME", join(home, "data"));
  vi.stubEnv("XDG_CONFIG_HOME", join(home, "config"));
  vi.stubEnv("XDG_CURRENT_DESKTOP", "");
  vi.stubEnv("DISPLAY", ":0"); // without one it looks for no program
  const link = "ovpclive://choice-live?liveId=7&token=a%3Db";
  await registerScheme(script, createLogger([]));
  await promisify(execFile)("xdg-open", [link]);
  // The script may still be starting when `xdg-open` returns, so a missing file counts as empty
  // and is read again.
  await expect.poll(() => readFile(took, "utf8").catch(() => "")).toBe(JSON.stringify([link]));
  await rm(home, { recursive: true });
});
