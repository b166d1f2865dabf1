import { expect, test, vi } from "vitest";

import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import type { StoreContent } from "#common/storeFile.ts";

function stores(contents: Record<string, StoreContent> = {}) {
  const open = memoryStoreFiles(contents);
  // two processes over the same files
  return { contents, ...openStores(open), other: openStores(open) };
}

test("plain and named stores read keys with dots alike and write lists each in its way", () => {
  const { contents, localStore, configLocalStore } = stores();
  for (const store of [localStore, configLocalStore]) {
    store.set("windows.about.baseInfo", { x: 1 });
    expect(store.get("windows.about.baseInfo.x")).toBe(1);
    store.setList([
      { key: "a.b", value: 1 },
      { key: "a.b", value: 2 },
    ]);
  }
  expect(contents["config"]).toMatchObject({ "a.b": 2 });
  expect(contents["configLocal"]).toMatchObject({ a: { b: 2 } });
  localStore.deleteList(["a.b", "windows"]);
  configLocalStore.deleteList(["a.b", "windows.about"]);
  expect(contents["config"]).toEqual({});
  expect(contents["configLocal"]).toEqual({ a: {}, windows: {} });
});

test("what a store lacks reads as its default, after clearing and deleting too", () => {
  const { contents, featureSwitchStore, userGuideStore } = stores({
    "feature-switch": { enableSupport4K: true },
  });
  expect(contents["feature-switch"]).toMatchObject({
    enableSupport4K: true,
    enableAiCopilot: false,
  });
  featureSwitchStore.set({ enableAiCopilot: true, webglPlayerFrameRate: 30 });
  expect(featureSwitchStore.get("webglPlayerFrameRate")).toBe(30);
  featureSwitchStore.clear();
  expect(featureSwitchStore.getStore()).toMatchObject({
    enableSupport4K: false,
    enableAiCopilot: false,
    webglPlayerFrameRate: 60,
  });
  userGuideStore.delete("guideConfigs");
  expect(userGuideStore.get("guideConfigs")).toEqual([]);
});

test("a reader may change what it got and a writer what it gave", () => {
  const { localStore, other } = stores();
  const heard = vi.fn();
  other.localStore.onDidChange("files", heard);
  const files: Record<string, string> = { a: "1" };
  localStore.set("files", files);
  files["b"] = "2";
  const read = localStore.get<Record<string, string>>("files")!;
  read["c"] = "3";
  expect(localStore.get("files")).toEqual({ a: "1" });
  localStore.set("files", read);
  expect(heard.mock.calls).toEqual([
    [{ a: "1" }, undefined],
    [{ a: "1", c: "3" }, { a: "1" }],
  ]);
});

test("listeners hear each change in order, even when one of them changes the value again", () => {
  const { localStore } = stores();
  localStore.onDidChange("n", (value) => {
    if (value === 1) localStore.set("n", 2);
  });
  const heard: unknown[] = [];
  localStore.onDidChange("n", (value) => heard.push(value));
  localStore.set("n", 1);
  localStore.set("other", 1);
  expect(heard.at(-1)).toBe(2);
  expect(new Set(heard).size).toBe(heard.length);
});

test("a listener for the first change hears one, or none when it was ended before", () => {
  const { featureSwitchStore, other } = stores();
  const first = vi.fn();
  const ended = vi.fn();
  featureSwitchStore.onceDidChange("enableGreenAuto", first);
  featureSwitchStore.onceDidChange("enableGreenAuto", ended)();
  other.featureSwitchStore.set("enableGreenAuto", true);
  other.featureSwitchStore.set("enableGreenAuto", false);
  expect(first.mock.calls).toEqual([[true, false]]);
  expect(ended).not.toHaveBeenCalled();
});

test.each([
  [true, true],
  ["true", true],
  [1, false],
  ["1", false],
  [undefined, false],
])("a switch stored as %j is on: %j", (value, on) => {
  const { localStore } = stores();
  localStore.set("switch", value);
  expect(localStore.isOn("switch")).toBe(on);
});

test("what JSON cannot hold is reported and leaves the store as it was", () => {
  const { localStore, contents } = stores({ config: { a: 1 } });
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  const circle: { self?: unknown } = {};
  circle.self = circle;
  localStore.setList([
    { key: "a", value: 2 },
    { key: "b", value: circle },
  ]);
  expect(report).toHaveBeenCalledOnce();
  expect(contents["config"]).toEqual({ a: 1 });
});
