import { afterAll, beforeAll, describe, expect, test } from "vitest";

import { type ProbeDesktop, startProbeDesktop } from "./probeDesktop.ts";

describe.each([false, true])("headless %s", (headless) => {
  let probe: ProbeDesktop;
  beforeAll(async () => {
    probe = await startProbeDesktop(headless);
  });
  afterAll(() => probe.stop());

  test("a window opens with its size and its page answers", async () => {
    const window = await probe.open({ x: 100, y: 80, width: 520, height: 360 });
    expect(await window.run("[innerWidth, innerHeight]")).toEqual([520, 360]);
    expect(window.bounds).toEqual({ x: 100, y: 80, width: 520, height: 360 });
    window.destroy();
  });
});
