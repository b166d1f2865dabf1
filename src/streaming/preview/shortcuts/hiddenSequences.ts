import { observable } from "mobx";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { localStore } from "#renderer/base/stores.ts";
import { endPureStreamForGood } from "#streaming/direction/pureStream/pureStream.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

function logEffects(isEnableVizmoLog: boolean): void {
  const camera = rootStore().streaming.getCurrentDefaultCamera();
  camera?.filterOf(BEAUTY_FILTER)?.change({ isEnableVizmoLog });
}

/** Under the preview stands what takes a picture of it. */
export const snapshotTool = observable({ showSnapshotConfig: false });

function showSnapshots(shown: boolean): void {
  snapshotTool.showSnapshotConfig = shown;
}

/** Typed one letter after another, where support asks a host to: what it is called, and what it does. */
export const hiddenSequences: Readonly<Record<string, readonly [name: string, act: () => void]>> = {
  "k u v i t m y d s b w": ["effects log on", () => logEffects(true)],
  "h u k i t m y d w b v f": ["effects log off", () => logEffects(false)],
  "j i d u w o m k": ["effects snapshot", () => startedEngine().triggerPyxoSnapshot()],
  "b u l i k o t y m a v i d w": ["display snapshots on", () => showSnapshots(true)],
  "f u d i k w o t m y b i g u h": ["display snapshots off", () => showSnapshots(false)],
  "b a k u w y r a j u n o f a g": [
    "video limit off",
    () => startedEngine().setIsVideoSourceExceedLimit(false),
  ],
  "m u b y k o w i n d": [
    "terminal AI stopped",
    () => {
      startedEngine().stopTerminalAIStream(JSON.stringify({ stop: "shortcut_key" }));
      localStore.set(StoreKey.CLOSE_TERMINAL_AI_TIME, Date.now());
    },
  ],
  "d i k u b o w y f a j i v o n": ["pure stream stopped", endPureStreamForGood],
  "k a m u b i w y t u f h": [
    "video thread log on",
    () => startedEngine().setEnableVideoThreadLog(true),
  ],
  "h a b u k i m y w a t u f": [
    "video thread log off",
    () => startedEngine().setEnableVideoThreadLog(false),
  ],
  "w i k a m u b y j a h i": ["developer tools", () => tellMain(IpcChannel.OPEN_DEV_TOOLS)],
};
