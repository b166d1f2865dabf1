import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import { startRecording } from "#localservice/recording.ts";

test("short pushes take away each other's recordings, and never that of a running one", async () => {
  const folder = mkdtempSync(join(tmpdir(), "recording-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  const isThere = (since: number) => existsSync(join(folder, `${since}-1`));
  const record = (since: number) => startRecording(folder, { liveId: "1", since });
  const evening = record(1000);
  record(1001).end();
  let since = 1002;
  const isFirstThere = () => {
    record(since++).end();
    return isThere(1001);
  };
  await expect.poll(isFirstThere).toBe(false);
  expect(isThere(1000)).toBe(true);
  evening.end();
});
