/*
 * Checks that `followGuestSizes` copies a picture size reported by main into the guest's seat,
 * here from 360 by 640 to 256 by 256.
 */
import { expect, onTestFinished, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { followGuestSizes } from "#streaming/linkmic/guestScene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

// Following must begin before the report: a mobx reaction runs its effect only for changes after
// its start.
test("a guest whose picture becomes smaller when another one comes is cut to its new shape", () => {
  const { streaming, linkmic } = createRootStore();
  const streamSdk = (streaming.streamSdk = startTestEngine());
  const source = new Source(streamSdk, SourceType.VIDEO_FRAME, "guest");
  linkmic.setSeat(1, { source, size: { width: 360, height: 640 } });
  onTestFinished(followGuestSizes());
  main.report({ sources: { [source.uuid]: { width: 256, height: 256 } } });
  expect(linkmic.linkmicPeersInfo[1]?.size).toEqual({ width: 256, height: 256 });
});
