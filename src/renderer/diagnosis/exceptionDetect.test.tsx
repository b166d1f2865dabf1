import { expect, test, vi } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";

localStore.set(StoreKey.APP_VERSION, "5.2.0");
vi.stubGlobal("fetch", () => Promise.reject(new Error("no network")));
const { getMatchedConfigs } = await import("#renderer/diagnosis/detectConfig.ts");
const { ExceptionDetectStore } = await import("#renderer/diagnosis/exceptionDetectStore.ts");
const { duringLiveDetectStore } = await import("#renderer/base/stores.ts");
const { isSameTip, tipActionOf } = await import("#renderer/diagnosis/exceptionDetectUtils.ts");

test("the first entry that is on and made for this version holds", () => {
  const good = { enable: "true", minVersion: "1.0.0", maxVersion: "99.0.0" };
  const off = { ...good, enable: false };
  const old = { ...good, maxVersion: "5.1.9" };
  const anyVersion = { enable: true, minVersion: "", maxVersion: "" };
  const duringLiveDetect = [off, old, anyVersion, good];
  expect(getMatchedConfigs({ duringLiveDetect }).duringLiveDetect).toBe(good);
  expect(getMatchedConfigs(null)).toEqual({});
});

test("without an answer of the service the last settings hold, unless they are for another version", async () => {
  const tip = { type: 5, title: "帧率过低" };
  const kept = {
    regex: "",
    enable: true,
    minVersion: "5.0.0",
    maxVersion: "",
    detectTipConfig: [tip],
  };
  duringLiveDetectStore.set("config", kept);
  const store = new ExceptionDetectStore();
  await store.updateExceptionDetectConfig();
  expect(store.duringLiveDetectConfig?.tipConfigMap["5"]).toEqual(tip);

  duringLiveDetectStore.set("config", { ...kept, minVersion: "6.0.0" });
  const later = new ExceptionDetectStore();
  await later.updateExceptionDetectConfig();
  expect(later.duringLiveDetectConfig).toBeUndefined();
  expect(duringLiveDetectStore.get("config").enable).toBe(false);
});

const tip = (tips_type: number | string, names: string[] = [], unique = true) => ({
  type: 1,
  data: { tips_type, unique, args: { names } },
});

test("two tips are the same when kind and names are", () => {
  expect(isSameTip(tip(5, ["a"]), tip("21", ["a"]))).toBe(true);
  expect(isSameTip(tip(5, ["a"]), tip(5, ["b"]))).toBe(false);
  expect(isSameTip(tip(5), tip(13))).toBe(false);
  expect(isSameTip(tip(5), tip(5, [], false))).toBe(false);
});

test("a tip has a button only for what may and can be done", () => {
  const tips = { 6: { actionType: 3 as const }, 13: { actionType: 1 as const } };
  const heavy = { data: { tips_type: 6, args: { actions: [{ type: 6 }] } } };
  const busy = { data: { tips_type: "13" } };
  expect(tipActionOf(heavy, tips, [], [])).toEqual({ name: "一键优化" });
  expect(tipActionOf(heavy, tips, [], ["6"])).toBeUndefined();
  expect(tipActionOf({ data: { tips_type: 6 } }, tips, [], [])).toBeUndefined();
  expect(tipActionOf(busy, tips, [], [])).toEqual({ name: "任务管理" });
  expect(tipActionOf(busy, tips, [1], [])).toBeUndefined();
});
