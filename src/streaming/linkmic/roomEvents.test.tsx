/*
 * Runs the link page against a test engine and a call record that main is made to hold. A page
 * begins in a fixed order: a root store, then an engine in it, then registerLinkmicCallbacks,
 * which takes up whatever call the record has. So hold has to come before that, while tell sends
 * room events to a page that is already listening. Some tests skip the engine's events and work on
 * the store alone, to pin down the rules for seats.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { IpcChannel } from "#common/ipcChannel.ts";
import {
  InviteState,
  LinkMicRoomEvent,
  LinkMicType,
  PkStatus,
  type RoomEvent,
} from "#common/linkmic.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StoreKey } from "#common/storeKey.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { type CallNotes, type CallRoom, noCall } from "#platform/media/programme/call.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore } from "#renderer/base/stores.ts";
import { PkStage } from "#renderer/base/tables/linkMic.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { MultiPkStatus } from "#streaming/linkmic/MultiPkStatus.tsx";
import { registerLinkmicCallbacks } from "#streaming/linkmic/roomEvents.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore, rootStore, StoreProvider } from "#streaming/state/rootStore.tsx";

const { room: noRoom } = noCall;

/** What main has in its record when the page begins. */
function hold(room: Partial<CallRoom>, notes: Partial<CallNotes> = {}): void {
  // Both counters go one beyond those of the running record, so the report differs from what the
  // page has already.
  const { call } = client.running();
  const held = {
    room: { ...noRoom, isInRoom: true, ...room, change: call.room.change + 1 },
    notes: { seats: [], ...notes, change: call.notes.change + 1 },
  };
  main.report({ call: held });
  // The engine's answer carries the same room as the report, so asking and being told agree.
  main.answers["linkMic"] = { ret: held.room.isInRoom, ret_code: 0, room: held.room };
}

const tell = (info: RoomEvent) =>
  main.tell({ type: NativeCallbackType.LINKMIC_ROOM_EVENT, owner: "", info });

test("the last word of a contest that was hung up is none of the next call", async () => {
  const { linkmic, streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  registerLinkmicCallbacks();
  const runs = { pkStatus: PkStatus.PkStatus_Linking, pkRemainingTime: 32 };
  const goOn = async () => {
    tell({ event: LinkMicRoomEvent.PK_STATUS_CHANGE, ...runs });
    await new Promise((resolve) => setTimeout(resolve)); // pages hear of it together with what follows at once
  };
  linkmic.updateLinkmicType(LinkMicType.BB_MULTI_PK);
  await goOn();
  expect(linkmic.linkmicPkStatus).toEqual(runs);
  // After this the call has no type, and the reaction to PK_STATUS_CHANGE returns early without
  // one. The same event that was recorded above now leaves the status undefined.
  linkmic.clearLinkmicStatus();
  await goOn();
  expect(linkmic.linkmicPkStatus).toBeUndefined();
});

// With "b" still invited one person is left to wait for, so the call goes on. With nobody invited
// the seat of "b" is emptied, the count of guests and invited is 0, and a call for one ends, which
// takes its type away.
test.each([
  ["still rings", ["b"], LinkMicType.BB],
  ["has been refused meanwhile", [], undefined],
])("a page that comes back knows whether its host's call %s", (_, invited, type) => {
  const seat = { info: { userId: "b", userNick: "b" }, muted: false, status: InviteState.NULL };
  fakeShell.answer(IpcChannel.GET_WINDOW_HANDLE, () => 7);
  hold({ invited }, { type: LinkMicType.BB, seats: [seat] });
  const { linkmic, streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  registerLinkmicCallbacks();
  expect(linkmic.linkmicType).toBe(type);
  expect(linkmic.linkmicPeersInfo.map((one) => one?.info?.userId)).toEqual(invited);
});

/**
 * Read from the client's running record and not from a store, so it outlasts the page that wrote
 * it.
 */
const unreported = () => client.running().call.notes.unreported?.map(({ what }) => what);

/**
 * A new store has not taken up any call yet, so registering again does what a reloaded page does.
 */
function beginPage(): void {
  const { streaming } = createRootStore();
  streaming.streamSdk = startTestEngine();
  registerLinkmicCallbacks();
}

test("a contest that ended while there was no page is reported by the next one, which keeps it until then", async () => {
  // The first report of the score fails and later ones succeed, while the end goes through at
  // once. That leaves "score" alone for the second page.
  const [reported, ended] = [
    vi.spyOn(linkmicApi, "reportPkScore").mockRejectedValueOnce("offline").mockResolvedValue({}),
    vi.spyOn(linkmicApi, "endPkGame").mockResolvedValue({}),
  ];
  // Scores are kept by user id: "1" is the login set below and "b" the peer, hence 7 for ours and
  // 3 for the opponent.
  const gameResult = { score: { "1": 7, b: 3 } };
  vi.spyOn(linkmicApi, "queryPkGame").mockResolvedValue({
    model: { bbLinkPkGameDTO: { pkId: 5, gameResult } },
  });
  localStore.set(StoreKey.LOGIN_ID, "1");
  const progress = { pkStatus: PkStatus.PkStatus_Ending, pkRemainingTime: 0 };
  hold({ isInRoom: false }, { type: LinkMicType.BB_PK, peer: "b", contest: { pkId: 5 }, progress });
  beginPage();
  await expect.poll(unreported).toEqual(["score"]);
  beginPage();
  await expect.poll(unreported).toEqual([]);
  const score = { pkId: 5, ourScore: 7, opponentScore: 3 };
  expect(reported).toHaveBeenLastCalledWith(expect.objectContaining(score));
  // Once over both pages: a report that got through is not sent again with the one that failed.
  expect(ended).toHaveBeenCalledOnce();
});

test("who leaves a contest keeps his seat until it is over, and one seat at most", () => {
  const { linkmic } = createRootStore();
  linkmic.clearLinkmicStatus();
  const seated = () => linkmic.linkmicPeersInfo.map((seat) => seat?.info?.userId);
  const to = (pkStatus: PkStatus) => linkmic.updatePkStatus({ pkStatus, pkRemainingTime: 0 });
  for (const [index, userId] of ["a", "b", "c"].entries())
    linkmic.setSeat(index, { info: { userId, userNick: userId } });
  to(PkStatus.PkStatus_Linking);
  linkmic.onUserLeft(0, { needPreserveInfo: true });
  linkmic.onUserLeft(1, { needPreserveInfo: true });
  to(PkStatus.PkStatus_Ending);
  // His old seat 1 still holds his info, so sitting down in seat 3 has to empty it.
  linkmic.setSeat(3, { info: { userId: "b", userNick: "b" } }); // he is back
  expect(seated()).toEqual(["a", undefined, "c", "b"]);
  // Now the contest is over and "a", who did not come back, loses seat 0 as well.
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
  // Nothing below sets the status, so leaving the contest is up to what the store and the mounted
  // component make of this game.
  linkmic.note({ game: { currentServerTime: 9900, pkInfo } });
  await expect.poll(() => linkmic.isContestOn).toBe(false);
});
