import { defineConfig } from "vitest/config";

/** Figures, one after the other: `npm run bench`. */
export default defineConfig({
  test: {
    include: ["tests/bench/*.bench.ts"],
    // with --json only the figures' own lines are wanted
    reporters: process.env["BENCH_JSON"] ? [{}] : ["verbose"],
    fileParallelism: false,
    testTimeout: 300_000,
    hookTimeout: 120_000,
    disableConsoleIntercept: true,
  },
});
