import { defineConfig } from "vitest/config";

/** Figures, one after the other: `npm run bench`. */
export default defineConfig({
  test: {
    include: ["tests/bench/*.bench.ts"],
    reporters: ["verbose"],
    fileParallelism: false,
    testTimeout: 120_000,
    hookTimeout: 120_000,
    disableConsoleIntercept: true,
  },
});
