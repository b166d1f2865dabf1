import { expect, test, vi } from "vitest";

import { SourceType } from "#common/sources.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { addOnlineMediaSource } from "#streaming/direction/newSources/onlineMedia.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("a video from the web lies just above the camera, in its group too, and viewers see it at once", () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streaming.isInDirectorMode = true;
  const scene = streamSdk.addSceneByName("场景")!;
  const above = addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
  const group = scene.addGroupSource(above);
  addSource(streamSdk, SourceType.TEXT, "文字", {});
  const toViewers = vi.spyOn(Source.prototype, "executeTransition");

  const url = "https://example.com/cup.mp4";
  const video = addOnlineMediaSource({ type: SourceType.MEDIA, name: "讲解", url, above });
  expect(group.childSource).toEqual([video, above]);
  expect(toViewers.mock.contexts).toEqual([video]);
  expect(JSON.parse(video.getSettings()!)).toMatchObject({ input: url, muted: true });
});
