import { LiveRoomStatus } from "#common/live.ts";
import type { Stores } from "#common/openStores.ts";
import { seenSystem } from "#common/seenSystem.ts";
import { keysOf, storeNames } from "#common/storedValues.ts";
import type { OpenStoreFile } from "#common/storeFile.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isOnAirSoon } from "#common/streamState.ts";
import { fieldsOf } from "#common/text.ts";

export interface ApplicationInfo {
  name: string;
  version: string;
  home: string;
  executable: string;
  userDataFolder: string;
  downloadFolder: string;
  tempFolder: string;
  startTime: number;
}

/**
 * Forgets what belongs to the last run alone and writes down what every page wants to know of this
 * one. Before the first window opens.
 */
export function beginRun(stores: Stores, open: OpenStoreFile, info: ApplicationInfo): void {
  noteInterruptedLive(stores);
  for (const name of storeNames) {
    const last = keysOf(name, { lives: "run" });
    if (last.length > 0) open(name).change(last.map((key) => ({ kind: "delete", path: [key] })));
  }
  stores.localStore.setList([
    { key: StoreKey.APP_READY, value: true },
    { key: StoreKey.APP_NAME, value: info.name },
    { key: StoreKey.APP_PLATFORM, value: seenSystem.platform },
    { key: StoreKey.APP_VERSION, value: info.version },
    { key: StoreKey.APP_HOME, value: info.home },
    { key: StoreKey.APP_EXE_PATH, value: info.executable },
    { key: StoreKey.APP_USER_DATA_HOME, value: info.userDataFolder },
    { key: StoreKey.APP_DOWNLOAD_HOME, value: info.downloadFolder },
    { key: StoreKey.APP_TEMP_FILE_HOME, value: info.tempFolder },
    { key: StoreKey.DETECTNO_SOUND_CHECKED_IN_CONFIRM, value: false },
    { key: StoreKey.MAIN_PROCESS_PID, value: process.pid },
    { key: StoreKey.APP_START_TIME, value: info.startTime },
    { key: StoreKey.APP_START_TIME_LIVE, value: info.startTime },
  ]);
}

/**
 * The last run has ended with its room open, or on the air: its host is asked at this start. Nothing else of its
 * live is left when it ended in order.
 */
function noteInterruptedLive({ localStore }: Stores): void {
  const liveId = localStore.get(StoreKey.CURRENT_LIVE_ID);
  const { roomStatus } = fieldsOf(localStore.get(StoreKey.CURRENT_LIVE_DETAIL));
  const isOnAir = isOnAirSoon(localStore.get(StoreKey.CURRENT_STREAMING_STATUS));
  if (!liveId || !(isOnAir || roomStatus === LiveRoomStatus.LIVING)) return;
  const userId = localStore.get(StoreKey.LOGIN_ID);
  const before = localStore.get(StoreKey.INTERRUPTED_LIVE);
  // who dies again on his way back has not paused
  const isPaused = !isOnAir && (before?.liveId !== liveId || before.isPaused);
  localStore.set(StoreKey.INTERRUPTED_LIVE, { liveId, userId, isPaused });
}

/** He signs out, or somebody else signs in, while viewers stand in his room: he is asked when he comes back. */
export function noteOpenRoom({ localStore }: Stores, userId: string): void {
  const { id: liveId, roomStatus } = localStore.get(StoreKey.CURRENT_LIVE_DETAIL) ?? {};
  if (liveId && roomStatus === LiveRoomStatus.LIVING)
    localStore.set(StoreKey.INTERRUPTED_LIVE, { liveId, userId, isPaused: true });
}

/** The program ends in order. Its host may have paused and forgotten: the room is open all the same. */
export function noteEnd(stores: Stores): void {
  noteInterruptedLive(stores);
  stores.localStore.delete(StoreKey.CURRENT_LIVE_DETAIL);
}
