import { LiveRoomStatus } from "#common/live.ts";
import type { Stores } from "#common/openStores.ts";
import { seenSystem } from "#common/seenSystem.ts";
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
export function beginRun(stores: Stores, info: ApplicationInfo): void {
  stores.oqmConfigStore.clear();
  stores.windowConfigStore.clear();
  stores.beforeLiveDetectStore.clear();
  stores.userGuideStore.delete("guideConfigs");
  stores.duringLiveDetectStore.deleteList([
    "cachedDetectData",
    "latestCheckedDetectTimestamp",
    "pendingDetectData",
  ]);
  stores.commodityStore.clear();
  noteInterruptedLive(stores);
  stores.localStore.deleteList(LAST_RUN);
  stores.configLocalStore.deleteList([
    StoreKey.FILTER_CONFIG_HANDLE_DATA,
    StoreKey.CONFIG_HANDLE_PARAMS,
  ]);
  stores.liveCopilotStore.deleteList(["hasOpened", "sessionId"]);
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
 * The last run has died in an open room, or on the air: its host is asked at this start. Nothing of its live
 * is left when it ended in order.
 */
function noteInterruptedLive({ localStore }: Stores): void {
  const liveId = localStore.get(StoreKey.CURRENT_LIVE_ID);
  const { roomStatus } = fieldsOf(localStore.get(StoreKey.CURRENT_LIVE_DETAIL));
  const isOnAir = isOnAirSoon(localStore.get(StoreKey.CURRENT_STREAMING_STATUS));
  if (!liveId || !(isOnAir || roomStatus === LiveRoomStatus.LIVING)) return;
  const userId = localStore.get(StoreKey.LOGIN_ID);
  localStore.set(StoreKey.INTERRUPTED_LIVE, { liveId, userId });
}

/**
 * The program ends in order. Nobody leaves the air by closing it: then it is ended by something else, which
 * counts as a death. A live that its host has paused himself is his own affair.
 */
export function noteEnd(stores: Stores): void {
  if (isOnAirSoon(stores.localStore.get(StoreKey.CURRENT_STREAMING_STATUS)))
    noteInterruptedLive(stores);
  stores.localStore.delete(StoreKey.CURRENT_LIVE_DETAIL);
}

/** Keys of the default store that say nothing in the next run. */
const LAST_RUN = [
  StoreKey.CRASH_PROCESS_PID, // by now it may be the number of another program's process
  StoreKey.ENABLE_ANS_AI,
  StoreKey.LOGIN, // a program that ended with its login window open is not signing anybody in
  StoreKey.LOGIN_SUCCESS,
  StoreKey.MAIN_USER_ID,
  StoreKey.FANS_NUM,
  StoreKey.APP_INFO,
  StoreKey.NODESDK_CONFIG,
  StoreKey.AUDIO_PLAYOUT_CONFIG,
  StoreKey.AUDIO_PLAYOUT_UPDATE,
  StoreKey.IMAGE_ENHANCE_CONFIG,
  StoreKey.BEAUTY_CONFIG,
  StoreKey.CURRENT_LIVE_ID,
  StoreKey.CURRENT_LIVE_DETAIL,
  StoreKey.CURRENT_LIVE_DETAIL_STR,
  StoreKey.CURRENT_LIVE_EXT_INFO,
  StoreKey.CURRENT_STREAMING_STATUS,
  StoreKey.CURRENT_NATIVE_RENDER_DEGRADE,
  StoreKey.STEAMING_WIN_ID,
  StoreKey.RECORD_STATUS,
  StoreKey.IFRAME_INTERACTIVE_TIME,
  StoreKey.CLOSE_MEIYAN_BY_VIRTUAL_CAMERA,
  StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID,
  StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1,
  StoreKey.ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG,
  StoreKey.SOFTWARE_SWITCH_HWCODEC_CONFIG,
  StoreKey.GPU_DEFAULT_FOR_1080,
  StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS,
  StoreKey.CURRENT_CALL,
  StoreKey.ALLOWED_INCOMING_CALL,
  StoreKey.SUPPORT_SERVER_PORT,
  StoreKey.HOT_STREAM_IS_MAIN_STR,
  StoreKey.IS_RESTORE_OVLIVESDK,
  StoreKey.OVLIVESDK_URI,
  StoreKey.USER_STREAM_SETTING,
  StoreKey.SDK_CONFIG,
  StoreKey.COMPUTING_POWER_SERVER_CONFIG,
  "computing-power-server-config",
  "computing-power-qv-config",
  StoreKey.FILTER_CONFIG_HANDLE_DATA,
  StoreKey.CONFIG_HANDLE_PARAMS,
  StoreKey.MAIN_CRASH_RELOAD_START_TIME,
  StoreKey.RESOURCE_LEVEL,
  StoreKey.HOT_STREAM_URL,
  StoreKey.IS_HOT_STREAM,
  StoreKey.ENABLE_PUSH_DELAY_STREAM,
  StoreKey.STREAM_DELAY_SECOND,
  StoreKey.GRENN_SCREEN_LOADING_SOURCE,
];
