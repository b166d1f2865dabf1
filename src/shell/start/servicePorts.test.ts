/*
 * Tries `chooseServicePorts` against real sockets and temporary data folders. Each call through
 * `chosen` is one run of the program: it picks ports, holds them, lets them go and answers the
 * service port, while `ports.json` in the folder carries the choice to the next run.
 */
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import { chooseServicePorts } from "#shell/start/servicePorts.ts";

const PORT = "WORKBENCH_SERVICE_PORT";

async function chosen(
  folder: string,
  set = {},
  meanwhile: () => unknown = () => {},
): Promise<number> {
  // The ingest port is set already, so only the service port is searched for and held.
  const environment: NodeJS.ProcessEnv = { WORKBENCH_INGEST_PORT: "1", ...set };
  const letGo = await chooseServicePorts(folder, environment);
  // Runs while the port is still held, so a second program can be started in between.
  await meanwhile();
  await letGo();
  return Number(environment[PORT]);
}

test.each(["127.0.0.1", "::1"])(
  "the service leaves a port that somebody has at %s, and keeps its own from run to run",
  async (address) => {
    const folder = mkdtempSync(join(tmpdir(), "ports-"));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const usual = await chosen(folder);
    const other = createServer().listen(usual, address);
    await once(other, "listening");
    const next = await chosen(folder);
    expect(next).toBeGreaterThan(usual);
    // A port set from outside is taken unchecked, though it is occupied here, and the file keeps
    // `next`.
    expect(await chosen(folder, { [PORT]: String(usual) })).toBe(usual);
    other.close();
    await once(other, "close");
    expect(await chosen(folder)).toBe(next);
  },
);

test("two programs that begin at the same moment get ports of their own", async () => {
  const folders = [1, 2].map(() => mkdtempSync(join(tmpdir(), "ports-")));
  onTestFinished(() => folders.forEach((folder) => rmSync(folder, { recursive: true })));
  const [first = "", second = ""] = folders;
  let other: number | undefined;
  const own = await chosen(first, {}, async () => {
    other = await chosen(second);
  });
  expect(other).toBeGreaterThan(own);
});
