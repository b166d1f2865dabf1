import { expect, test } from "vitest";
import { render } from "vitest-browser-react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicRoomEvent, LinkMicType, PkStatus } from "#common/linkmic.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LinkMicRequest } from "#platform/media/protocol.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore } from "#renderer/base/stores.ts";
import { PkStage } from "#renderer/base/tables/linkMic.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { MultiPkStatus } from "#streaming/linkmic/MultiPkStatus.tsx";
import { registerLinkmicCallbacks } from "#streaming/linkmic/roomEvents.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore, rootStore, StoreProvider } from "#streaming/state/rootStore.tsx";

test("the last word of a contest that was hung up is none of the next call", () => {
  const { linkmic, streaming } = createRootStore();
  let tell: ((text: string) => void) | undefined;
  const room: Partial<StreamSdk> = {
    LinkMicSetRoomEventCallback(callback) {
      tell = callback;
    },
    LinkMicSetErrorCallback() {},
    bridge: { LinkMicIsInRoom: () => ({ ret: false, ret_code: 1 }) } as StreamSdk["bridge"],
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

test.each([
  ["still rings", ["b"], LinkMicType.BB],
  ["has been refused meanwhile", [], undefined],
])("a page that comes back knows whether its host's call %s", (_, invited, type) => {
  const { linkmic, streaming } = createRootStore();
  const seat = { index: 0, info: { userId: "b", userNick: "b" }, muted: false, status: 0 };
  localStore.set(StoreKey.CURRENT_CALL, { linkmicType: LinkMicType.BB, seats: [seat] });
  fakeShell.answer(IpcChannel.GET_WINDOW_HANDLE, () => 7);
  main.answers["linkMic"] = { ret: true, ret_code: 0, guests: [], invited };
  streaming.streamSdk = startTestEngine();
  registerLinkmicCallbacks();
  expect(linkmic.linkmicType).toBe(type);
  expect(linkmic.linkmicPeersInfo).toEqual(invited.map(() => seat));
});

test.each([
  ["comes first", "1", [], false],
  ["has been taken by the other one meanwhile", "3", [{ user: "2", seat: 0, muted: false }], false],
  ["comes second", "3", [], true],
])("of two hosts who call each other the one whose id %s", async (_, own, guests, accepts) => {
  const { linkmic, streaming } = createRootStore();
  localStore.set(StoreKey.LOGIN_ID, own);
  localStore.delete(StoreKey.CURRENT_CALL);
  streaming.streamSdk = startTestEngine();
  main.answers["linkMic"] = { ret: true, ret_code: 0, guests, invited: ["2"] };
  linkmic.updateLinkmicType(LinkMicType.BB);
  registerLinkmicCallbacks();
  main.asked.length = 0;
  const call = { event: LinkMicRoomEvent.REMOTE_NEW_CALL, userId: "2", linkType: LinkMicType.BB };
  main.tell({ type: NativeCallbackType.LINKMIC_ROOM_EVENT, owner: "", info: call });
  await new Promise((resolve) => setTimeout(resolve));
  const requests = main.asked.map(([, request]) => request as LinkMicRequest);
  expect(requests.some((request) => request.do === "accept")).toBe(accepts);
});

test("who leaves a contest keeps his seat until it is over, and one seat at most", () => {
  const { linkmic } = createRootStore();
  const seated = () => linkmic.linkmicPeersInfo.map((seat) => seat?.info?.userId);
  const to = (pkStatus: PkStatus) => linkmic.updatePkStatus({ pkStatus, pkRemainingTime: 0 });
  for (const [index, userId] of ["a", "b", "c"].entries())
    linkmic.setSeat(index, { info: { userId, userNick: userId } });
  to(PkStatus.PkStatus_Linking);
  linkmic.onUserLeft(0, { needPreserveInfo: true });
  linkmic.onUserLeft(1, { needPreserveInfo: true });
  to(PkStatus.PkStatus_Ending);
  linkmic.setSeat(3, { info: { userId: "b", userNick: "b" } }); // he is back
  expect(seated()).toEqual(["a", undefined, "c", "b"]);
  to(PkStatus.PkStatus_BeforePreparing);
  expect(seated()).toEqual([undefined, undefined, "c", "b"]);
});

test("after a result that a lost page had shown the next contest can begin", async () => {
  await render(
    <Frame>
      <StoreProvider>
        <MultiPkStatus />
      </StoreProvider>
    </Frame>,
  );
  const { linkmic, streaming } = rootStore();
  streaming.streamSdk = startTestEngine();
  linkmic.updatePkStatus({ pkStatus: PkStatus.PkStatus_Ending, pkRemainingTime: 0 });
  const pkInfo = { gameStatus: PkStage.END, pkEndTime: 9000, pkResultShowDuration: 1 };
  linkmic.linkmicGameInfo = { currentServerTime: 9900, pkInfo };
  await expect.poll(() => linkmic.isContestOn).toBe(false);
});
