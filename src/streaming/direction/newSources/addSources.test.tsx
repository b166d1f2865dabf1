import { expect, test } from "vitest";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { createSourceByType } from "#streaming/direction/newSources/createSource.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("on the air a new camera shows a device that is free, dressed as the host is, in any scene; else it looks like the one that it shares", () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  main.report({ word: { number: 1, live: "7" } }); // viewers may come in; "3, 2, 1"
  streamSdk.addSceneByName("场景");
  const cameras = ["front", "side"].map((id) => ({ id, name: id }));
  main.report({ devices: { cameras, microphones: [] } });
  const add = (beauty?: number) => {
    const camera = addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
    const filter = camera.filterOf(BEAUTY_FILTER);
    const worn = filter?.settings["blurAlpha"];
    if (beauty !== undefined) filter?.adopt({ blurAlpha: beauty });
    return [String(camera.settings["video_device_id"]).split(":")[0], worn];
  };
  const [[front], side] = [add(0.3), add(0.7)];
  expect(side[0]).not.toBe(front);
  expect([side[1], add()]).toEqual([0.3, [front, 0.3]]);

  main.report({ devices: { cameras: [...cameras, { id: "top", name: "top" }], microphones: [] } });
  streamSdk.addSceneByName("空场景");
  expect(add()).toEqual(["top", 0.3]);
});

test.each([
  ["he is on the air", "7", false, true],
  ["the service is asked to open his room", undefined, true, true],
  ["he has not begun", undefined, false, false],
])("a new shared screen, when %s: it waits for his choice", (_, live, isStarting, waits) => {
  const { streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  streaming.streamSdk.addSceneByName("屏幕");
  main.report({ word: { number: 2, live }, isPushing: false });
  const press = isStarting ? onAir.press("start") : undefined;
  const screen = createSourceByType(SourceType.DESKTOP_CAPTURE);
  if (press !== undefined) onAir.happened({ what: "dropped", press });
  expect(screen?.settings["monitor_id"] === "").toBe(waits);
});
