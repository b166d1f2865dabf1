import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterAll, expect, test, vi } from "vitest";

import { createLogger } from "#common/logger.ts";
import { argumentsIn, findProgram, Games } from "#services/games.ts";

const root = mkdtempSync(join(tmpdir(), "games-"));
const chosen = join(root, "chosen");
mkdirSync(join(chosen, "fish"), { recursive: true });
writeFileSync(join(chosen, "fish/fish"), "#!/bin/sh\nexec sleep 60\n");
writeFileSync(join(root, "other"), "#!/bin/sh\n");
symlinkSync(join(root, "other"), join(chosen, "fish/link"));
afterAll(() => rmSync(root, { recursive: true, force: true }));

test.each([
  [join(chosen, "fish"), "fish", true],
  [join(chosen, "fish"), "../../other", false],
  [join(chosen, "fish"), "..", false],
  [join(chosen, "fish"), "link", false],
  [join(chosen, "fish"), "fish; rm -rf /", false],
  [root, "other", false],
  [join(chosen, "fish/../.."), "other", false],
  ["/bin", "sh", false],
])("in %s the program %s may be started: %s", (filePath, appName, isFound) => {
  expect(findProgram({ filePath, appName }, [chosen]) !== undefined).toBe(isFound);
});

test("a command line is a list of arguments, whatever stands in it", () => {
  expect(argumentsIn(`--room 7 --name "two words" '$(reboot)' ;`)).toEqual([
    "--room",
    "7",
    "--name",
    "two words",
    "$(reboot)",
    ";",
  ]);
});

test("a game runs until it is ended, and who started it hears of it", async () => {
  const ended = vi.fn();
  const games = new Games(() => [chosen], createLogger([]));
  const start = { filePath: join(chosen, "fish"), appName: "fish", command: "" };
  const id = (await games.start(start, ended))!;
  await expect.poll(() => games.programs(id)).toEqual(["sleep"]);
  games.end(id);
  await expect.poll(() => ended).toHaveBeenCalledWith(id);
  expect(await games.programs(id)).toEqual([]);
});
