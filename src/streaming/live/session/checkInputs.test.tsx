import { expect, test } from "vitest";

import { DialogResult } from "#common/dialogResult.ts";
import { SourceType } from "#common/sources.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { acceptInputs } from "#streaming/live/session/checkInputs.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming, dialog } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;

/** Whether he was asked, and whether he goes on. */
async function start(answer: DialogResult): Promise<[asked: boolean, goesOn: boolean]> {
  const accepted = acceptInputs();
  const isAsked = dialog.hasConfirm();
  if (isAsked) dialog.hideConfirm(answer);
  return [isAsked, await accepted];
}

test("once a live the host says whether a small camera will do", async () => {
  streamSdk.addSceneByName("场景");
  const camera = addSource(streamSdk, SourceType.CAMERA, "摄像头", {});
  main.report({ sources: { [camera.uuid]: { width: 640, height: 480 } } });
  streaming.setCurrentLiveDetail({ id: "1" });
  expect(await start(DialogResult.cancel)).toEqual([true, false]);
  expect(await start(DialogResult.confirm)).toEqual([true, true]);
  expect(await start(DialogResult.cancel)).toEqual([false, true]);
  streaming.setCurrentLiveDetail({ id: "2" });
  expect(await start(DialogResult.confirm)).toEqual([true, true]);
});
