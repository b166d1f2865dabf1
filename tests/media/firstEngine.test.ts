import { expect, test } from "vitest";

import { startProbeStudio } from "./probeStudio.ts";

test.each(["SIGKILL", "SIGSTOP"])(
  "the very first engine gets %s while it loads: the next one shows the picture",
  async (signal) => {
    let first: number | undefined;
    const studio = await startProbeStudio([], undefined, (processId) => {
      first = processId;
      process.kill(processId!, signal);
    });
    try {
      await studio.showCamera();
      const live = await studio.goLive();
      expect(first).toBeGreaterThan(0);
      expect(studio.log.join("\n")).toMatch(/the engine (has ended|hangs)/);
      await studio.endLive(live);
    } finally {
      await studio.stop();
    }
  },
);
