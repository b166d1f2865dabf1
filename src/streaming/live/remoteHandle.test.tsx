import { expect, test } from "vitest";

import { DeviceKind, SourceType } from "#common/sources.ts";
import { RemoteAction } from "#renderer/base/tables/stream.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { handleRemoteOrder } from "#streaming/live/remoteHandle.ts";
import { VolControl } from "#streaming/sdk/models/volControl.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("support sets a microphone's place between left and right, and nothing that it may not", () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  const control = new VolControl(addSource(streamSdk, SourceType.MEDIA, "话筒", {}));
  control.type = DeviceKind.INPUT;
  streamSdk.volControls.push(control);

  const order = { action: RemoteAction.SET_AUDIO_CAPTURE, subType: "AUDIO_INPUT" };
  const balanceAfter = (balance: number) => {
    handleRemoteOrder({ ...order, audioConfig: { balance } });
    return control.balance.balance;
  };
  expect([0.75, 7, 0.5].map(balanceAfter)).toEqual([75, 75, 50]);
});
