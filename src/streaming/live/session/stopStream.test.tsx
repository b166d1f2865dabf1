import { expect, test } from "vitest";

import { StopStreamReason } from "#common/stream.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { stopStream } from "#streaming/live/session/stopStream.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("the sounds that were taken out of films go with the live, and nothing else does", () => {
  createRootStore().streaming.streamSdk = startTestEngine();
  const kept = ["film.mp4_.aac", "film.mp4_1x2y.mp4.aac", "config.json", "scenes"];
  const removed: unknown[] = [];
  fakeShell.answer("desktop:files", (wish, path) =>
    wish === "list" ? kept : removed.push(String(path).split("/").at(-1)),
  );
  stopStream(StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL);
  expect(removed).toEqual(kept.slice(0, 2));
});
