import { availableParallelism, totalmem } from "node:os";

import react from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";

import { assemblyScript } from "./scripts/assemblyScript.ts";
import { LongWaitsFirst } from "./tests/longWaitsFirst.ts";

delete process.env["WAYLAND_DISPLAY"]; // the programs have displays of their own

/** More of them only wait for each other, or fill the memory. */
const sideBySide = (share: number) =>
  Math.max(1, Math.min(Math.round(availableParallelism() * share), Math.floor(totalmem() / 2e9)));

export default defineConfig({
  test: {
    reporters: ["default", "./tests/lastLine.ts"],
    // whoever shuffles the files wants an order of chance
    sequence: process.argv.includes("--sequence.shuffle.files")
      ? {}
      : { sequencer: LongWaitsFirst },
    // a busy machine starts Chromium slowly; read here only, not in the project that needs it
    browser: { connectTimeout: 180_000 },
    projects: [
      {
        // pure rules and what Node runs
        plugins: [assemblyScript()],
        test: {
          name: "unit",
          include: ["src/**/*.test.ts"],
          testTimeout: 60_000, // a busy machine
          expect: { poll: { timeout: 50_000 } },
          maxWorkers: sideBySide(0.75),
        },
      },
      {
        // what needs a page, in the real Chromium
        plugins: [react(), assemblyScript()],
        // all code of the pages, workers too: a package found only later reloads a running test
        optimizeDeps: {
          entries: [
            "src/{pages,renderer,streaming}/**/*.{ts,tsx}",
            "src/gateway/client/**/*.ts",
            "src/platform/media/{client,engine}/**/*.ts",
            "!src/**/*.as.ts",
          ],
        },
        test: {
          name: "pages",
          include: ["src/**/*.test.tsx"],
          setupFiles: "src/renderer/base/fakeShell.ts",
          maxWorkers: sideBySide(0.75),
          testTimeout: 120_000,
          expect: { poll: { timeout: 50_000 } }, // a busy machine
          browser: {
            enabled: true,
            headless: true,
            screenshotDirectory: "test-results/pages",
            provider: playwright({
              launchOptions: {
                executablePath: "/usr/bin/chromium",
                args: [
                  "--autoplay-policy=no-user-gesture-required", // as in the program
                  ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
                ],
              },
            }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
      {
        // the built program, seen from outside
        test: {
          name: "program",
          include: ["tests/**/*.test.ts"],
          // when a test gives up, on any machine; tests/program.ts says what it waits for
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 90_000 } },
          maxWorkers: sideBySide(0.5), // a program on the air has work for two processors
          sequence: { groupOrder: 1 }, // after the others, which leave no core free
        },
      },
    ],
  },
});
