import { defineConfig } from "vitest/config";

/** `npm run picture` */
export default defineConfig({
  test: { include: ["tests/picture/*.picture.ts"], testTimeout: 300_000, hookTimeout: 120_000 },
});
