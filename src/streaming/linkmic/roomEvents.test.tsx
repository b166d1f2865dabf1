import { expect, test } from "vitest";

import { LinkMicRoomEvent, LinkMicType, PkStatus } from "#common/linkmic.ts";
import { registerLinkmicCallbacks } from "#streaming/linkmic/roomEvents.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("the last word of a contest that was hung up is none of the next call", () => {
  const { linkmic, streaming } = createRootStore();
  let tell: ((text: string) => void) | undefined;
  const room: Partial<StreamSdk> = {
    LinkMicSetRoomEventCallback(callback) {
      tell = callback;
    },
    LinkMicSetErrorCallback() {},
    LinkMicIsInRoom: () => false,
  };
  streaming.streamSdk = room as StreamSdk;
  registerLinkmicCallbacks();
  const runs = { pkStatus: PkStatus.PkStatus_Linking, pkRemainingTime: 32 };
  const goOn = () => tell?.(JSON.stringify({ event: LinkMicRoomEvent.PK_STATUS_CHANGE, ...runs }));
  linkmic.updateLinkmicType(LinkMicType.BB_MULTI_PK);
  goOn();
  expect(linkmic.linkmicPkStatus).toEqual(runs);
  linkmic.clearLinkmicStatus();
  goOn();
  expect(linkmic.linkmicPkStatus).toBeUndefined();
});
