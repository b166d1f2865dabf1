import { expect, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { SoundBoardStore } from "#pages/ambientSounds/soundBoardStore.ts";

test("a sound that the host has paused stays paused, though it was heard for a moment more", () => {
  const board = new SoundBoardStore();
  board.fetching.value = [{ resourceUrl: "" }];
  const start = () =>
    board.heard[IpcChannel.EVENT_AUDIO_MATERIAL_PLAYER_START]?.({ currentIndex: 0 });
  start();
  expect(board.isPaused).toBe(false);
  board.press(0);
  start();
  expect(board.isPaused).toBe(true);
});
