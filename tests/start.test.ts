import { once } from "node:events";

import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";

test("a second start ends by itself and leaves the program running", async ({ program }) => {
  await program.window(WindowType.STREAMING);
  const [code] = (await once(program.launch(), "exit")) as [number];
  expect(code).toBe(0);
  expect(program.process?.exitCode).toBeNull();
});
