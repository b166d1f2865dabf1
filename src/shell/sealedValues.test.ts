/*
 * Checks that a sealed value hides its text, opens again through the key file alone, and yields
 * undefined when it fails to open, with a fresh temporary folder per test so that no key carries
 * over.
 */
import { mkdtempSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { SealedValues } from "#shell/sealedValues.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "sealed-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("a sealed value shows nothing and opens again in the next run", () => {
  const keyFile = join(folder, "key");
  const cookies = [{ name: "session", value: "密码-secret" }];
  const sealed = new SealedValues(keyFile).seal(cookies);
  expect(sealed).not.toContain("secret");
  expect(statSync(keyFile).mode & 0o077).toBe(0);
  // A new instance holds no key in memory, so this passes only if the first one wrote its key to
  // the file.
  expect(new SealedValues(keyFile).unseal(sealed)).toEqual(cookies);
  expect(new SealedValues(keyFile).unseal(cookies)).toEqual(cookies);
});

test("a value changed on disk or sealed with another key counts as absent", () => {
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  const values = new SealedValues(join(folder, "key"));
  const sealed = values.seal("x");
  expect(new SealedValues(join(folder, "other")).unseal(sealed)).toBeUndefined();
  // `"x"` seals to 31 bytes, 12 of IV, 16 of tag and 3 of text, so 44 characters; the cut leaves
  // IV and tag whole and alters the text, which the tag then refuses.
  expect(values.unseal(`${sealed.slice(0, -6)}AAAAA=`)).toBeUndefined();
  expect(values.unseal("sealed:")).toBeUndefined();
  expect(report).toHaveBeenCalledTimes(3);
});
