import { execFileSync } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";

import { expect, test } from "vitest";

import { openWindowLine } from "#platform/desktop/main/windowLine.ts";

import { startProbeDesktop } from "./probeDesktop.ts";

test("under Metacity a window that comes back from the task bar has the keyboard", async () => {
  const probe = await startProbeDesktop({ headless: false, manager: ["metacity"] });
  try {
    const window = await probe.open({ x: 100, y: 100 });
    await window.run(
      `globalThis.keys = ""; addEventListener("keydown", ({ key }) => keys += key); 0`,
    );
    await expect.poll(() => window.isFocused).toBe(true);
    const [id = ""] = execFileSync("wmctrl", ["-l"]).toString().split(" ");
    window.minimize();
    await expect.poll(() => window.isMinimized).toBe(true);
    execFileSync("wmctrl", ["-ia", id]);
    await expect.poll(() => window.isMinimized || !window.isFocused).toBe(false);
    await expect
      .poll(() => {
        execFileSync("xdotool", ["key", "a"]);
        return window.run("keys");
      })
      .toContain("a");
  } finally {
    await probe.stop();
  }
});

test("under i3, which minimises nothing, a window counts as seen after the wish", async () => {
  const manager = ["i3", "-c", "/dev/null"] as const;
  const probe = await startProbeDesktop({ headless: false, manager });
  try {
    const window = await probe.open();
    window.minimize();
    await window.run("0"); // the wish has been passed on
    expect(window.isMinimized).toBe(false);
  } finally {
    await probe.stop();
  }
});

test("Chromium is not taken for one that hangs while another program has the window system for itself", async () => {
  const probe = await startProbeDesktop({ headless: false });
  try {
    const { processId } = probe.desktop;
    const { client } = await openWindowLine();
    client.GrabServer();
    const opened = probe.open();
    await sleep(6000); // one that hangs would be replaced by then
    client.terminate();
    await opened;
    expect(probe.desktop.processId).toBe(processId);
  } finally {
    await probe.stop();
  }
});
