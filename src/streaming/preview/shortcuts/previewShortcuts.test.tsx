import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { shortcutStore } from "#renderer/base/stores.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { bindPreviewShortcuts } from "#streaming/preview/shortcuts/previewShortcuts.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { violationStore } from "#streaming/state/violationStore.ts";

const { streaming } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
for (const name of ["一", "二", "三"]) streamSdk.addSceneByName(name);
const scene = () => streamSdk.getCurrentScene()?.name;

/** What the preview was told about the mouse. */
const told: unknown[] = [];
streaming.displayPreview = {
  freeCropSwitch: (on: boolean) => told.push(["crop", on]),
  edgeAdsorbSwitch: () => {},
  freeClampAspectSwitch: () => {},
  setSourceTransformType: () => {},
} as unknown as Display;

let end = () => {};
const bindAgain = (custom: Record<string, unknown>) => {
  end();
  shortcutStore.set(StoreKey.CUSTOM_SHORTCUTS, custom);
  end = bindPreviewShortcuts();
};
beforeEach(() => bindAgain({}));
afterEach(() => {
  end();
  document.body.replaceChildren();
  told.length = 0;
});

test("scenes change by their keys, but not while a punishment forbids it", async () => {
  await userEvent.keyboard("{Control>}2{/Control}");
  expect(scene()).toBe("二");
  violationStore.setViolationData({ type: 126, isEffect: true });
  await userEvent.keyboard("{Control>}1{/Control}");
  expect(scene()).toBe("二");
  violationStore.setViolationData(undefined);
  await userEvent.keyboard("{Control>}1{/Control}");
  expect(scene()).toBe("一");
});

test("the host's own key takes the place of the first one, an empty one takes it away", async () => {
  bindAgain({ selectScene3: "f4", selectScene2: "" });
  await userEvent.keyboard("{Control>}3{/Control}{Control>}2{/Control}");
  expect(scene()).toBe("一");
  await userEvent.keyboard("{F4}");
  expect(scene()).toBe("三");
});

test("a key that is typed into a field does nothing else", async () => {
  const source = addSource(streamSdk, SourceType.IMAGE, "图片", {});
  source.setSelected(true);
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  await userEvent.keyboard("{Delete}");
  expect(streamSdk.getSourceById(source.id)).toBeDefined();
  field.blur();
  await userEvent.keyboard("{Delete}");
  expect(streamSdk.getSourceById(source.id)).toBeUndefined();
});

test("a held key ends with the key, and with the window's focus", async () => {
  await userEvent.keyboard("{Alt>}");
  expect(told).toEqual([["crop", true]]);
  dispatchEvent(new Event("blur"));
  expect(told).toEqual([
    ["crop", true],
    ["crop", false],
  ]);
  await userEvent.keyboard("{/Alt}{Alt>}{/Alt}");
  expect(told.slice(2)).toEqual([
    ["crop", true],
    ["crop", false],
  ]);
});

test("letters typed one after another switch what support asks for", async () => {
  expect(streamSdk.getIsVideoSourceExceedLimit()).toBe(true);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }); // a busy machine types slowly
  await userEvent.keyboard("bakuwyrajunofag");
  vi.useRealTimers();
  expect(streamSdk.getIsVideoSourceExceedLimit()).toBe(false);
});
