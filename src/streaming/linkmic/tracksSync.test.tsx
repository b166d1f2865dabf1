import { expect, test, vi } from "vitest";

import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { noCall } from "#platform/media/programme/call.ts";
import { syncLinkmicPeerTracksStatus } from "#streaming/linkmic/tracksSync.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("whom this host alone has muted stays so when another one comes", async () => {
  const { linkmic, streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  const room = { ...noCall.room, change: 1, channel: "1" };
  main.report({ call: { ...noCall, room } });
  for (const [index, userId] of ["a", "b"].entries())
    linkmic.setSeat(index, { info: { userId, userNick: userId }, muted: true });
  linkmic.note({ mutedPeers: { a: true, b: false } });
  const anchors = ["a", "b"].map((anchorId) => ({ anchorId, data: { tracksMask: 0 } }));
  vi.spyOn(linkmicApi, "queryMultiAnchors").mockResolvedValue({ anchors });
  await syncLinkmicPeerTracksStatus();
  expect(linkmic.linkmicPeersInfo.map((seat) => seat?.muted)).toEqual([true, false]);
});
