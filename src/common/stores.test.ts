import { afterEach, expect, test, vi } from "vitest";

import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores, type Stores } from "#common/openStores.ts";
import type { StoreContent } from "#common/storeFile.ts";
import { StoreKey } from "#common/storeKey.ts";

function stores(contents: Record<string, StoreContent> = {}) {
  const open = memoryStoreFiles(contents);
  // two processes over the same files
  return { contents, ...openStores(open), other: openStores(open) };
}

afterEach(() => void vi.restoreAllMocks());

/** Never run: the compiler must refuse each line. */
export function notStored({ localStore, featureSwitchStore, userGuideStore }: Stores): void {
  // @ts-expect-error -- no key
  localStore.set("cpu", 1);
  // @ts-expect-error -- a number
  localStore.setList([{ key: StoreKey.CPU_POWER, value: "1" }]);
  // @ts-expect-error -- no switch
  localStore.isOn(StoreKey.CPU_POWER);
  // @ts-expect-error -- a switch
  featureSwitchStore.set({ enableGreenAuto: "yes" });
  // @ts-expect-error -- members with types of their own
  userGuideStore.setMember("userGuideSetting.hasTourGuideFinished", "yes");
  // @ts-expect-error -- a number
  localStore.setStore({ [StoreKey.CPU_POWER]: "1" });
}

test("a store holds members inside its values, and removes them alone", () => {
  const { contents, windowConfigStore } = stores();
  windowConfigStore.setMember("windows.about.baseInfo", { x: 1 });
  windowConfigStore.setMember("windows.updater.baseInfo", { x: 2 });
  expect(windowConfigStore.getMember("windows.about.baseInfo.x")).toBe(1);
  windowConfigStore.deleteList(["windows.about"]);
  expect(contents["windowConfig"]).toEqual({ windows: { updater: { baseInfo: { x: 2 } } } });
});

test("a page of the service marks what it likes, but nothing of the program's own", () => {
  const { contents, localStore } = stores();
  const names = ["seen-goods", "seen.goods"];
  for (const name of [...names, StoreKey.IS_QST_NET, ""]) localStore.mark(name);
  expect(contents["config"]).toEqual({ "seen-goods": true, "seen.goods": true });
  expect(names.every((name) => localStore.hasMark(name))).toBe(true);
  localStore.set(StoreKey.IS_QST_NET, true);
  expect(localStore.hasMark(StoreKey.IS_QST_NET)).toBe(false);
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
  const { tempFileStore, other } = stores();
  const heard = vi.fn();
  other.tempFileStore.onDidChange(StoreKey.LOCAL_COPY_FILES, heard);
  const files: Record<string, string> = { a: "1" };
  tempFileStore.set(StoreKey.LOCAL_COPY_FILES, files);
  files["b"] = "2";
  const read = tempFileStore.get(StoreKey.LOCAL_COPY_FILES) as Record<string, string>;
  read["c"] = "3";
  expect(tempFileStore.get(StoreKey.LOCAL_COPY_FILES)).toEqual({ a: "1" });
  tempFileStore.set(StoreKey.LOCAL_COPY_FILES, read);
  expect(heard.mock.calls).toEqual([
    [{ a: "1" }, undefined],
    [{ a: "1", c: "3" }, { a: "1" }],
  ]);
});

test("listeners hear each change in order, even when one of them changes the value again", () => {
  const { localStore } = stores();
  const { CPU_POWER, GPU_POWER } = StoreKey;
  localStore.onDidChange(CPU_POWER, (value) => {
    if (value === 1) localStore.set(CPU_POWER, 2);
  });
  const heard: unknown[] = [];
  localStore.onDidChange(CPU_POWER, (value) => heard.push(value));
  localStore.set(CPU_POWER, 1);
  localStore.set(GPU_POWER, 1);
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
  const { localStore } = stores({ config: { [StoreKey.LOGIN]: value } });
  expect(localStore.isOn(StoreKey.LOGIN)).toBe(on);
});

test("what an older build or a hand has left in another form is read as absent, and told once", () => {
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  const piece = { name: "a", url: "/a.mp3", length: 3 };
  const { localStore, featureSwitchStore, sourceEditStore } = stores({
    config: {
      [StoreKey.CPU_POWER]: "fast",
      [StoreKey.AUDIO_PLAYER_LIST]: [piece, { name: "b" }, "c"],
      [StoreKey.CURRENT_LIVE_DETAIL]: { id: 7, title: "t", roomStatus: "begun", more: [1] },
      [StoreKey.INTERRUPTED_LIVE]: { isPaused: true },
      [StoreKey.RUNNING_TIMERS]: { a: 1 },
    },
    "feature-switch": { webglPlayerFrameRate: "many", enableSupport4K: "true" },
    "source-edit": { historyEditText: ["x"] },
  });
  expect(localStore.get(StoreKey.CPU_POWER)).toBeUndefined();
  expect(localStore.has(StoreKey.CPU_POWER)).toBe(false);
  expect(localStore.get(StoreKey.AUDIO_PLAYER_LIST)).toEqual([piece]);
  expect(localStore.get(StoreKey.CURRENT_LIVE_DETAIL)).toEqual({ id: "7", title: "t", more: [1] });
  expect(localStore.get(StoreKey.INTERRUPTED_LIVE)).toBeUndefined();
  expect(localStore.get(StoreKey.RUNNING_TIMERS)).toBeUndefined();
  expect(sourceEditStore.get("historyEditText")).toBeUndefined();
  expect(featureSwitchStore.getStore()).toMatchObject({
    webglPlayerFrameRate: 60,
    enableSupport4K: true,
  });
  expect(report).toHaveBeenCalledTimes(5);
});

test("what JSON cannot hold is reported and leaves the store as it was", () => {
  const { localStore, contents } = stores({ config: { [StoreKey.CPU_POWER]: 1 } });
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  const circle: { self?: unknown } = {};
  circle.self = circle;
  localStore.setList([
    { key: StoreKey.CPU_POWER, value: 2 },
    { key: StoreKey.GREEN_SCREEN_DEFAULT_CONFIG, value: circle },
  ]);
  expect(report).toHaveBeenCalledOnce();
  expect(contents["config"]).toEqual({ [StoreKey.CPU_POWER]: 1 });
});
