import { afterEach, expect, test, vi } from "vitest";

import {
  ability,
  callAbility,
  compareVersions,
  isAvailable,
  UNIAPIError,
} from "#gateway/client/ability/abilities.ts";
import type { Callback } from "#gateway/client/ability/hostBridge.ts";

afterEach(() => vi.unstubAllGlobals());

/** A phone app that knows every API. */
function startApp() {
  const heard: { answer?: Callback } = {};
  const syncCall = vi.fn(() => ({ statusCode: 0, type: "YES" }));
  const asyncCall = vi.fn(
    (_ability: string, _api: string, _params: object, callback?: Callback) => {
      if (callback) heard.answer = callback;
    },
  );
  vi.stubGlobal("__plexability_bridge__", { syncCall, asyncCall });
  return {
    syncCall,
    asyncCall,
    answer: (result: Parameters<Callback>[0]) => heard.answer?.(result),
  };
}

test("a desktop page can do nothing of it, and asks nobody", () => {
  const warn = vi.spyOn(console, "warn");
  expect(isAvailable(ability.user.login)).toBe(false);
  expect(warn).not.toHaveBeenCalled();
});

test("what an app can do is asked once", () => {
  const { syncCall } = startApp();
  vi.stubGlobal("navigator", { userAgent: "QstApp(JW/10.26.0)" });
  expect([isAvailable(ability.user.login), isAvailable(ability.user.login)]).toEqual([true, true]);
  expect(syncCall).toHaveBeenCalledOnce();
  vi.stubGlobal("navigator", { userAgent: "QstApp(JW/9.30.1)" });
  expect(isAvailable(ability.user.login)).toBe(false);
});

test("the first result settles a call, the later ones reach its handlers", async () => {
  const app = startApp();
  const [onVolume, onError] = [vi.fn(), vi.fn()];
  const call = callAbility("device", "setMediaVolumeListener", { rate: 1, onVolume, onError });
  app.answer({ statusCode: 99 });
  app.answer({ statusCode: 1, data: "set" });
  app.answer({ statusCode: 1, type: "volume", data: { value: 3 } });
  app.answer({ statusCode: 499 });
  expect(await call).toMatchObject({ statusCode: 0, originStatusCode: 1, data: "set" });
  expect(onVolume).toHaveBeenCalledExactlyOnceWith({ value: 3 });
  expect(onError).toHaveBeenCalledOnce();
  expect(app.asyncCall.mock.calls[0]?.[2]).toMatchObject({ rate: 1 });
  expect(app.asyncCall.mock.calls[0]?.[2]).not.toHaveProperty("onVolume");

  const refused = callAbility("user", "login");
  app.answer({ statusCode: 405 });
  await expect(refused).rejects.toThrow(UNIAPIError);
});

test("in the server-side runtime the answers have come with the request", async () => {
  const entries = [["user.login", { autoLoginOnly: true }, { statusCode: 0, data: 7 }]];
  const headers = { "api-context": encodeURIComponent(JSON.stringify(entries)) };
  vi.stubGlobal("__tunnelix__", {});
  vi.stubGlobal("__tunnelix_extend__", { vgateEvent: { httpInfo: { headers } } });
  expect(isAvailable(ability.device.getType)).toBe(false);
  expect(await callAbility("user", "login", { autoLoginOnly: true })).toMatchObject({ data: 7 });
  await expect(callAbility("user", "login")).rejects.toThrow(UNIAPIError);
});

test("versions compare by the parts that both have", () => {
  expect(compareVersions("10.26", "10.26.3")).toBe(0);
  expect(compareVersions("10.3", "10.26")).toBeLessThan(0);
  expect(compareVersions("10.1", "10.x")).toBeGreaterThan(0);
});
