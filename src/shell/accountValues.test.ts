/*
 * Checks that stored values change hands with the login id. `start` builds one run of the program:
 * its stores lie in memory, while what is put aside for an account goes to a temporary folder on
 * the disk. The tests switch accounts just by writing or deleting `LOGIN_ID`, which the watcher on
 * the config store follows. Runs that are given the same folder share what was put aside.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

import { expect, onTestFinished, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import type { StoreContent } from "#common/storeFile.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { keepAccountsApart } from "#shell/accountValues.ts";
import { noteOpenRoom } from "#shell/start/beginRun.ts";

const piece = { name: "a", url: "/a.mp3", length: 9 };
const chat = { messages: ["my prices"], messageInteractionMap: {} };

function accountsFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "accounts-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

const onProblem = (...problem: unknown[]) => expect(problem).toEqual([]);

/**
 * The stores and `keepAccountsApart` must share one `open`, or a login id set through `localStore`
 * would not reach the watcher. A first swap happens within this call, for the account already in
 * `contents`.
 */
function start(contents: Record<string, StoreContent>, folder = accountsFolder()) {
  const open = memoryStoreFiles(contents);
  const stores = openStores(open);
  const aside = new StoreFiles({ folder, onProblem }).open;
  keepAccountsApart(open, aside, (account) => noteOpenRoom(stores, account));
  return stores;
}

test("the next host finds nothing of the last one, who finds all of it when he comes back", () => {
  const files = { config: { [StoreKey.LOGIN_ID]: "anna" } };
  const folder = accountsFolder();
  const { localStore, liveCopilotStore } = start(files, folder);
  const signIn = (id: string) => localStore.set(StoreKey.LOGIN_ID, id);
  localStore.setList([
    { key: StoreKey.AUDIO_PLAYER_LIST, value: [piece] },
    { key: StoreKey.CPU_POWER, value: 7 },
  ]);
  liveCopilotStore.set({ chatCache: chat, sessionId: "s1" });

  localStore.delete(StoreKey.LOGIN_ID);
  expect(localStore.get(StoreKey.AUDIO_PLAYER_LIST)).toBeUndefined();
  // Slash and dots are escaped for the file name, which becomes `ben_2f__2e__2e_`. Anna's values
  // were put aside at the sign-out, so this step has none to move.
  signIn("ben/..");
  expect(liveCopilotStore.getStore()).toMatchObject({ chatCache: { messages: [] }, sessionId: "" });
  expect(localStore.get(StoreKey.CPU_POWER)).toBe(7);
  liveCopilotStore.set("chatCache", { ...chat, messages: ["his own"] });

  signIn("anna"); // his session has ended on the air: nobody has signed out
  expect(localStore.get(StoreKey.AUDIO_PLAYER_LIST)).toEqual([piece]);
  // `sessionId` lives for one run: leaving deletes it without putting it aside, while the chat
  // comes back.
  expect(liveCopilotStore.getStore()).toMatchObject({ chatCache: chat, sessionId: "" });

  // the program starts again with another host
  files.config = { ...files.config, [StoreKey.LOGIN_ID]: "ben/.." };
  expect(start(files, folder).liveCopilotStore.get("chatCache").messages).toEqual(["his own"]);
});

test.each([
  ["signs out", undefined],
  ["is followed by another one", "ben"],
])("who %s while viewers stand in his room is asked when he comes back", (_, next) => {
  const { localStore } = start({ config: { [StoreKey.LOGIN_ID]: "anna" } });
  const live = { id: "7", roomStatus: LiveRoomStatus.LIVING };
  localStore.set(StoreKey.CURRENT_LIVE_DETAIL, live);
  // `onLeave` runs before the values are moved, so the room it notes goes aside with anna's and is
  // gone from the store by the next line.
  localStore.set(StoreKey.LOGIN_ID, next);
  expect(localStore.get(StoreKey.INTERRUPTED_LIVE)).toBeUndefined();
  localStore.delete(StoreKey.CURRENT_LIVE_DETAIL);
  localStore.set(StoreKey.LOGIN_ID, "anna");
  const open = { liveId: "7", userId: "anna", isPaused: true };
  expect(localStore.get(StoreKey.INTERRUPTED_LIVE)).toEqual(open);
});

test("what lay there before accounts were kept apart is of the one that signed in last", () => {
  const kept = { [StoreKey.AUDIO_PLAYER_LIST]: [piece] };
  // Nobody is signed in, yet the first pass runs, because `last` starts undefined. The list has no
  // noted owner and so goes to anna, the last login.
  const { localStore } = start({ config: { ...kept, [StoreKey.LOGIN_LAST_ID]: "anna" } });
  expect(localStore.get(StoreKey.AUDIO_PLAYER_LIST)).toBeUndefined();
  localStore.set(StoreKey.LOGIN_ID, "anna");
  expect(localStore.get(StoreKey.AUDIO_PLAYER_LIST)).toEqual([piece]);
});
