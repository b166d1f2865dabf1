import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { addSource, selectOnly } from "#streaming/direction/newSources/addSources.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("the host means the camera that he has selected, else the one of which most is seen", () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  expect(meantCamera()).toBeUndefined();
  const [hidden, large, small] = [640, 600, 200].map((width) => {
    const camera = addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
    main.report({ sources: { [camera.uuid]: { width, height: width } } });
    return camera;
  }) as [Camera, Camera, Camera];
  expect(meantCamera()).toBe(large);
  large.setVisible(false);
  expect(meantCamera()).toBe(hidden);
  selectOnly(small);
  expect(meantCamera()).toBe(small);
});
type Camera = ReturnType<typeof addSource>;
