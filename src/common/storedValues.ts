import type { Cookie } from "#common/cookie.ts";
import type { DownloadTask } from "#common/downloadTask.ts";
import type { DetectedException } from "#common/exceptions.ts";
import { type LiveDetail, LiveMode, LiveRoomStatus } from "#common/live.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import { AudioChannels, AudioMode, type Piece } from "#common/sound.ts";
import {
  anything,
  either,
  flag,
  listOf,
  mapOf,
  members,
  number,
  numberOrText,
  object,
  record,
  type Shape,
  text,
  valueOf,
  word,
} from "#common/storedShapes.ts";
import { StoreKey } from "#common/storeKey.ts";
import { FrameRate, Resolution } from "#common/streamSettings.ts";
import { StreamingState } from "#common/streamState.ts";

/**
 * Everything that the program stores: each key with its type, how long it lives and whose it is. Nothing else
 * is stored, so a wrong type does not compile, a new run begins without what the last one alone had to know,
 * and the next host on a computer finds nothing of the one before him.
 */
export interface StoredValue<Type> {
  /** `run`: forgotten at the next start. `login`: when its host signs out. */
  readonly lives: "run" | "login" | "good";
  /** What belongs to an account is put aside when another one signs in, and comes back with its host. */
  readonly of: "computer" | "account";
  /** What it has to look like: what does not is read as if nothing were stored. */
  readonly shape: Shape<Type>;
  /** What is read where nothing is stored. */
  readonly fallback?: Type;
}
interface WithFallback<Type> extends StoredValue<Type> {
  readonly fallback: Type;
}

function rows(lives: StoredValue<unknown>["lives"], of: StoredValue<unknown>["of"]) {
  function row<Type>(shape: Shape<Type>): StoredValue<Type>;
  function row<Type>(shape: Shape<Type>, fallback: Type): WithFallback<Type>;
  function row<Type>(shape: Shape<Type>, fallback?: Type) {
    return fallback === undefined ? { lives, of, shape } : { lives, of, shape, fallback };
  }
  return row;
}

/** What the program is doing now, and what it finds out anew at each start. */
const run = rows("run", "computer");
/** The same of one host: nothing of it is left when another one signs in. */
const shift = rows("run", "account");
/** Who is signed in. */
const login = rows("login", "account");
/** Choices and facts of this computer. */
const machine = rows("good", "computer");
/** What a host has made, said or chosen for himself. */
const host = rows("good", "account");

/** How the host has set a panel of the live room, docked or in its own window. */
export interface PanelLook {
  opacity?: number;
  fontScale?: number;
  [setting: string]: unknown;
}
const panelLook: Shape<PanelLook> = record({}, { opacity: number, fontScale: number });

const cookie: Shape<Cookie> = record(
  {
    name: text,
    value: text,
    domain: text,
    path: text,
    secure: flag,
    httpOnly: flag,
    session: flag,
  },
  { expirationDate: number, sameSite: word("none", "lax", "strict") },
);

const liveDetail: Shape<LiveDetail> = record(
  { id: text },
  {
    title: text,
    userNick: text,
    coverImg: text,
    location: text,
    topic: text,
    startTime: number,
    roomStatus: valueOf(LiveRoomStatus),
    landscape: flag,
    accountId: text,
    onlyPrivacy: flag,
  },
);

interface InterruptedLive {
  liveId: string;
  userId?: string | undefined;
  /** By himself, before the program ended. */
  isPaused: boolean;
}
const interruptedLive: Shape<InterruptedLive> = record(
  { liveId: text, isPaused: flag },
  { userId: text },
);

/** One that viewers play. */
export interface RunningGame {
  /** As main names it. */
  readonly game: number;
  /** The window that has asked for it, and hears how it stands. */
  readonly asker: number;
  /** Its own name for it. */
  readonly entityId: unknown;
  /** In which it is shown. */
  readonly scene: string;
  /** The game's way into the live. */
  readonly token: string;
  /** Milliseconds after which the service wants to hear of it again. */
  readonly interval: number;
  /** Its window has come into the picture. */
  readonly wasShown: boolean;
}
const runningGame: Shape<RunningGame> = record({
  game: number,
  asker: number,
  entityId: anything,
  scene: text,
  token: text,
  interval: number,
  wasShown: flag,
});

/** What the host talks about. */
interface ExplainedGoods {
  readonly liveId: string;
  readonly itemId: string;
  /** Milliseconds since 1970, by this machine's clock. */
  readonly since: number;
  /** The service names them where it is asked: there it will also be silent when he has ended. */
  readonly isNamed: boolean;
}
const explainedGoods: Shape<ExplainedGoods> = record({
  liveId: text,
  itemId: text,
  since: number,
  isNamed: flag,
});

const piece: Shape<Piece> = record({ name: text, url: text, length: number });

const roomPicture: Shape<RoomPicture> = record(
  { uniqueKey: text, title: text, url: text },
  { itemId: text },
);

const runningTimer: Shape<readonly [uuid: string, end: number]> = (value) => {
  const [uuid, end] = Array.isArray(value) ? (value as readonly unknown[]) : [];
  return typeof uuid === "string" && typeof end === "number" ? [uuid, end] : undefined;
};

const downloadTask: Shape<DownloadTask> = record({
  taskId: text,
  targetDir: text,
  files: listOf(record({ id: text, cdn: text })),
});

const detectedException: Shape<DetectedException> = record(
  {},
  {
    type: numberOrText,
    timestamp: numberOrText,
    data: record(
      {},
      {
        tips_type: numberOrText,
        title: text,
        desc: text,
        tags: listOf(record({ label: text }, { type: text })),
        args: record({}, { names: listOf(text), actions: listOf(record({}, { uuid: text })) }),
      },
    ),
  },
);

/** For some versions of the program: what is looked for, and how it is told. */
const detectEntry = record(
  {},
  {
    enable: anything,
    minVersion: text,
    maxVersion: text,
    regex: text,
    detectTipConfig: listOf(anything),
    detectActionConfig: listOf(anything),
    reviewConfig: listOf(anything),
  },
);

const config = {
  // application and machine information
  [StoreKey.LIVE_SDK_VERSION]: machine(text),
  [StoreKey.APP_READY]: machine(flag),
  [StoreKey.APP_NAME]: machine(text),
  [StoreKey.APP_VERSION]: machine(text),
  [StoreKey.APP_HOME]: machine(text),
  [StoreKey.APP_PLATFORM]: machine(text),
  [StoreKey.APP_INFO]: run(members),
  [StoreKey.APP_EXE_PATH]: machine(text),
  [StoreKey.APP_USER_DATA_HOME]: machine(text),
  [StoreKey.APP_DOWNLOAD_HOME]: machine(text),
  [StoreKey.APP_TEMP_FILE_HOME]: machine(text),
  [StoreKey.APP_METRICS_INFO]: machine(listOf(object)),
  /** Milliseconds since 1970, as all times here. */
  [StoreKey.APP_START_TIME]: machine(number),
  [StoreKey.APP_START_TIME_LIVE]: machine(number),
  [StoreKey.APP_RUN_TEST]: machine(flag),
  [StoreKey.APP_RUN_MODE]: machine(anything),
  [StoreKey.APP_EXIT_TIME]: machine(number),
  /** Of the first screen, without the desktop's own bars. */
  [StoreKey.MAIN_SCREEN_SIZE]: machine(record({ width: number, height: number })),
  /** JSON: a list of names. */
  [StoreKey.HARDWARE_GRAPHICS_LIST]: machine(text),
  [StoreKey.CPU_POWER]: machine(number),
  [StoreKey.GPU_POWER]: machine(number),
  [StoreKey.CURRENT_GPU]: machine(text),
  [StoreKey.IS_FORCE_DISCRETECARD]: machine(flag),
  [StoreKey.IS_OPENCL_SUPPORTED]: machine(flag),
  /** The usage-tracking service's name for this machine. */
  yqdid: machine(text),

  // processes and windows
  [StoreKey.MAIN_PROCESS_PID]: machine(number),
  [StoreKey.CRASH_PROCESS_PID]: run(text),
  [StoreKey.STREAMING_PROCESS_PID]: machine(number),
  [StoreKey.UTILITY_PROCESS_PID]: machine(number),
  [StoreKey.SUPPORT_SERVER_PORT]: run(number),
  [StoreKey.STEAMING_WIN_ID]: run(number),
  [StoreKey.COMMENTS_WIN_ID]: machine(number),
  [StoreKey.STREAMIING_WIN_SIZE_X]: machine(number),
  [StoreKey.AUDIO_PLAYER_WINDOW_ID]: machine(number),
  [StoreKey.AUDIO_PLAYOUT_WINDOW_ID]: machine(number),
  [StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID]: machine(number),
  [StoreKey.PROCESS_EXIT_TIMEOUT]: machine(number),

  // environment and diagnostics
  [StoreKey.LIVE_ANCHOR_ENV]: machine(word("online", "pre")),
  [StoreKey.IS_QST_NET]: machine(flag),
  [StoreKey.OPEN_DEV_TOOLS]: machine(flag),
  [StoreKey.DO_COLLECT_PERFORMANCE]: machine(flag),
  [StoreKey.OPEN_COLLECT_PERFORMANCE]: machine(flag),
  [StoreKey.DO_NOT_HIDE_FILTER_PROPERTY]: machine(flag),
  /** Kilobytes. */
  [StoreKey.LOG_LIMIT_SIZE]: machine(number),

  // login and host
  /** Somebody is signing in; a program that ended meanwhile signs nobody in. */
  [StoreKey.LOGIN]: run(flag),
  [StoreKey.LOGIN_LAST_ID]: machine(text),
  [StoreKey.LOGIN_ID]: login(text),
  [StoreKey.LOGIN_NAME]: login(text),
  [StoreKey.LOGIN_COOKIE]: login(listOf(cookie)),
  [StoreKey.SESSION_COOKIES]: machine(mapOf(number)),
  [StoreKey.LOGIN_SUCCESS]: run(word("true")),
  [StoreKey.MAIN_USER_ID]: shift(text),
  [StoreKey.ANCHOR_LEVEL]: host(text),
  [StoreKey.FANS_NUM]: shift(anything),
  [StoreKey.PXBANK_ACCOUNTS]: host(anything),
  [StoreKey.IS_LOGOUT_WHEN_APP_EXIT]: machine(flag),

  // current live session: it may be managed by a host's other account, too
  [StoreKey.CURRENT_LIVE_ID]: run(text),
  [StoreKey.CURRENT_LIVE_DETAIL]: run(liveDetail),
  [StoreKey.CURRENT_LIVE_DETAIL_STR]: run(text),
  [StoreKey.CURRENT_LIVE_EXT_INFO]: run(text),
  [StoreKey.SHOWN_CARDS]: run(listOf(text)),
  [StoreKey.REMOVED_CARD]: host(text),
  [StoreKey.CURRENT_STREAMING_STATUS]: run(valueOf(StreamingState)),
  [StoreKey.INTERRUPTED_LIVE]: host(interruptedLive),
  [StoreKey.ALLOWED_INCOMING_CALL]: run(flag),
  [StoreKey.GIFT_EFFECTS]: host(members),
  [StoreKey.ROOM_STATUS]: machine(anything),
  [StoreKey.RECORD_STATUS]: run(number),
  [StoreKey.HOT_STREAM_IS_MAIN_STR]: run(word("main", "sub")),
  [StoreKey.HOT_STREAM_URL]: run(text),
  [StoreKey.IS_HOT_STREAM]: run(flag),
  [StoreKey.STREAM_DELAY_SECOND]: host(number),
  /** Whose delay that is; empty: the next one's. */
  [StoreKey.DELAYED_LIVE_ID]: host(text),
  [StoreKey.LIVE_STREAM_FAILED_TIME]: machine(number),
  [StoreKey.LIVE_STREAM_FAILED_RETRY_COUNT]: machine(number),
  [StoreKey.CURRENT_GAME_ID]: run(text),
  [StoreKey.RUNNING_GAMES]: run(listOf(runningGame)),
  [StoreKey.EXPLAINED_GOODS]: run(explainedGoods),
  [StoreKey.LINK_MIC_LAST_CALL_ROOMID]: host(text),
  [StoreKey.LINK_MIC_LAST_CHANNELID]: host(text),
  [StoreKey.LIGHT_PUBLISH_DATA]: host(members),

  // stream settings
  [StoreKey.USER_STREAM_SETTING]: run(members),
  [StoreKey.USER_OUTPUT_RESOLUTION]: machine(valueOf(Resolution)),
  [StoreKey.LAST_STREAM_RESOLUTION]: machine(valueOf(Resolution)),
  [StoreKey.USER_STREAM_FPS]: machine(valueOf(FrameRate)),
  [StoreKey.STREAMING_FPS]: machine(anything),
  [StoreKey.AUDIO_CHANNEL_USER_SELECTION]: machine(valueOf(AudioChannels)),
  [StoreKey.AUDIO_MODE_USER_SELECTION]: host(valueOf(AudioMode)),
  [StoreKey.OPEN_HW_ENCODE]: machine(flag),
  [StoreKey.HARDWARE_ENABLE_FOR_1080]: machine(flag),
  [StoreKey.GPU_DEFAULT_FOR_1080]: run(flag),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID]: run(flag),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1]: run(flag),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_GREATER_OR_EQUAL_V4]: machine(anything),
  [StoreKey.ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG]: run(anything),
  [StoreKey.SOFTWARE_SWITCH_HWCODEC_CONFIG]: run(anything),
  [StoreKey.GPU_LIST_FOR_HWCODEC]: machine(anything),
  [StoreKey.BLACK_LIST_DEVICEID_FOR_HARDWARECODEC]: machine(anything),
  [StoreKey.OPEN_AUTO_TRACK]: machine(flag),
  [StoreKey.ADD_EXISTING_SOURCE]: host(flag),
  [StoreKey.IS_SUPPORT_RESIZE_WINDOW]: machine(flag),
  [StoreKey.IS_DIRECTOR_MODE]: host(flag),
  [StoreKey.HAS_PURE_FLOW]: machine(flag),
  [StoreKey.CLOSE_PURE_FLOW]: machine(flag),
  [StoreKey.SCENES_DATA]: machine(anything),

  // engine, rendering and crash recovery
  [StoreKey.IS_RESTORE_OVLIVESDK]: run(flag),
  [StoreKey.OVLIVESDK_URI]: run(text),
  [StoreKey.CURRENT_NATIVE_RENDER_DEGRADE]: run(flag),
  [StoreKey.NATIVE_RENDER_DEGRADE]: machine(flag),
  [StoreKey.USE_STREAMING_CONTAINER_WINDOW]: machine(flag),
  [StoreKey.USE_STREAMING_CONTAINER_WINDOW_GPU_LIST]: machine(anything),
  [StoreKey.USE_SWAP_MEMORY_SETTING]: machine(flag),
  /** Megabytes, by how much memory the machine has. */
  [StoreKey.JS_HEAP_MEM_LIMIT_CONFIG]: machine(anything),
  [StoreKey.RELOAD_PAGE_LAST_TIME]: machine(number),
  [StoreKey.MAIN_CRASH_RELOAD_START_TIME]: run(number),
  [StoreKey.IS_CRASH_RELOAD_PAGE]: machine(flag),
  [StoreKey.CRASH_REPORT_NUM]: machine(anything),
  [StoreKey.CRASH_REPORT_NUM_LIMIT]: machine(number),
  [StoreKey.REMOVE_YQ_REGEDIT]: machine(flag),
  [StoreKey.CLOSE_TERMINAL_AI_TIME]: machine(number),
  /** Bytes. */
  [StoreKey.COMMENTPAGE_HEAP_MEM]: machine(number),
  [StoreKey.IFRAME_HEAP_MEM]: machine(number),
  /** Milliseconds. */
  [StoreKey.IFRAME_INTERACTIVE_TIME]: run(number),

  // remote configuration kept locally
  [StoreKey.SERVER_CONFIG]: machine(anything),
  [StoreKey.NODESDK_CONFIG]: run(anything),
  [StoreKey.SDK_CONFIG]: run(anything),
  [StoreKey.MODULE_CONFIG]: machine(anything),
  [StoreKey.AUDIO_PLAYOUT_CONFIG]: run(members),
  [StoreKey.AUDIO_PLAYOUT_UPDATE]: run(flag),
  /** JSON. */
  [StoreKey.IMAGE_ENHANCE_CONFIG]: run(text),
  [StoreKey.BEAUTY_CONFIG]: run(members),
  [StoreKey.EFFECT_CONFIG]: machine(record({ isEnableEffect: flag })),
  [StoreKey.COMPUTING_POWER_SERVER_CONFIG]: run(anything),
  "computing-power-server-config": run(anything),
  "computing-power-qv-config": run(anything),
  [StoreKey.RESOURCE_LEVEL]: run(numberOrText),
  [StoreKey.RESOURCE_LEVEL_CONFIG]: machine(anything),
  [StoreKey.ZBT_STREAM_SUCCESS_RATE_CONFIG]: machine(anything),
  [StoreKey.VIRTUAL_CAMERA_LIMIT_LEVEL]: machine(number),
  [StoreKey.START_STREAM_ERROR_NUM_LIMIT]: machine(number),
  /** Kilobytes. */
  [StoreKey.SYNCHRON_SCENE_FILE_MAX_SIZE]: machine(number),

  // remote switches kept locally
  [StoreKey.ENABLE_PLAY_GIFT_EFFECTS]: machine(flag),
  [StoreKey.ENABLE_PLAY_FACE_GIFT_EFFECTS]: machine(flag),
  [StoreKey.ENABLE_CLOSE_MEIYAN_BY_VIRTUAL_CAMERA]: machine(flag),
  [StoreKey.CLOSE_MEIYAN_BY_VIRTUAL_CAMERA]: run(flag),
  [StoreKey.ENABLE_SILENT_UPDATE]: machine(flag),
  [StoreKey.ENABLE_CUSTOM_MEIZHUANG]: machine(flag),
  [StoreKey.ENABLE_CUSTOM_MEITI]: machine(flag),
  [StoreKey.ENABLE_SUPPORT_SERVER]: machine(flag),
  [StoreKey.ENABLE_SUPPORT_UPLOAD_LOG]: machine(flag),
  [StoreKey.ENABLE_DUMP_AUDIO_DATA]: machine(flag),
  [StoreKey.ENABLE_NEW_LIVE_EDIT]: machine(flag),
  [StoreKey.ENABLE_CUSTOMER_SERVICE]: machine(flag),
  [StoreKey.ENABLE_AUDIO_PLAYOUT]: machine(flag),
  [StoreKey.ENABLE_PUSH_DELAY_STREAM]: run(flag),
  [StoreKey.ENABLE_SOURCE_WARN_TIPS]: machine(flag),
  [StoreKey.ENABLE_SCENE_SOURCE_REPORT]: machine(flag),
  [StoreKey.ENABLE_VYLN_ALIGNED_TIMESTAMP]: machine(flag),
  [StoreKey.ENABLE_HIDE_OPERATE_COMMODITY]: machine(flag),
  [StoreKey.ENABLE_ICON_FLUCTUATION]: machine(flag),
  [StoreKey.ENABLE_ANS_AI]: run(flag),
  [StoreKey.ENABLE_CLIENT_UPDATE]: machine(flag),
  [StoreKey.ENABLE_INCREMENT_UPDATE]: machine(flag),
  [StoreKey.ENABLE_DEGRADE_DYNAMIC_FILTERS]: machine(flag),
  [StoreKey.ENABLE_EXIT_SERVER]: machine(flag),
  [StoreKey.ENABLE_VIRTUAL_CAMERA_LIMIT]: machine(flag),
  [StoreKey.ENABLE_RETRY_REQUEST]: machine(flag),
  [StoreKey.ENABLE_VIDEO_SLIDE]: machine(flag),
  [StoreKey.ENABLE_VIDEO_SLIDE_RECORD]: machine(flag),
  [StoreKey.ENABLE_DEGRADE_RTMP]: machine(flag),
  [StoreKey.ENABLE_NEW_HOTSTREAM_CHECK]: machine(flag),
  [StoreKey.ENABLE_NEW_EFFECT_MATERIAL]: machine(flag),
  [StoreKey.ENABLE_NEW_COMMODITYLIST]: machine(flag),
  [StoreKey.UNABLE_CHROME_AND_COLOR_FILTER]: machine(flag),
  [StoreKey.UNABLE_SYNCHRON_SCENE]: machine(flag),
  [StoreKey.CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE]: machine(flag),

  // camera, beauty, filters, green screen and materials
  [StoreKey.GREEN_SCREEN_MATTING_IMAGE]: machine(flag),
  [StoreKey.GREEN_SCREEN_DEFAULT_CONFIG]: machine(object),
  /** Cameras whose cloth is being measured. */
  [StoreKey.GRENN_SCREEN_LOADING_SOURCE]: run(listOf(text)),
  [StoreKey.INTERACT_MATERIAL_PATH]: host(text),
  [StoreKey.INTERACT_MATERIAL_PYXO_VERSION]: machine(text),
  [StoreKey.EFFECT_MATERIAL_PATH]: host(text),
  [StoreKey.EFFECT_MATERIAL_PYXO_VERSION]: machine(anything),
  [StoreKey.CAMERA_FILTER_MATERIALLIST]: machine(listOf(object)),
  [StoreKey.CAMERA_EFFECT]: machine(anything),
  [StoreKey.CAMERA_EFFECT_PARAMS]: host(members),
  [StoreKey.CAMERA_FILTER]: machine(anything),
  [StoreKey.LVJING_FILTER_ID_LIST]: machine(listOf(text)),
  [StoreKey.CAMERA_SETTING_BLURALPHATYPE]: host(number),
  [StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING]: host(
    record({}, { meiyanShape: object, meitiShape: object }),
  ),
  [StoreKey.CAMERA_MEIYAN_AUTO_SAVE]: host(flag),
  [StoreKey.NO_FILTER_ON_PRODUCT]: host(flag),
  [StoreKey.CUSTOM_MEIZHUANG_CONFITM]: machine(flag),
  [StoreKey.TEMPLATE_MY_CONFIG]: host(text),
  [StoreKey.FILTER_CONFIG_HANDLE_DATA]: run(anything),
  [StoreKey.CONFIG_HANDLE_PARAMS]: run(anything),

  // music, ambient sound and voice broadcast
  [StoreKey.AUDIO_PLAYER_LIST]: host(listOf(piece)),
  [StoreKey.AUDIO_PLAYER_PLAYING]: machine(flag),
  [StoreKey.AUDIO_PLAYER_PLAYING_INDEX]: host(number),
  [StoreKey.AUDIO_PLAYER_PLAYING_SECONDS]: machine(anything),
  [StoreKey.AUDIO_PLAYER_VOLUME]: machine(number),
  [StoreKey.SMALL_INPUT_ACCEPTED_FOR]: host(text),
  [StoreKey.AUDIO_PLAYOUT_ENABLE]: host(flag),
  [StoreKey.AUDIO_PLAYOUT_ENTER_ENABLE]: host(flag),
  [StoreKey.AUDIO_PLAYOUT_COMMENT_ENABLE]: host(flag),
  [StoreKey.AUDIO_PLAYOUT_LINKMIC_ENABLE]: host(flag),
  [StoreKey.AUDIO_PLAYOUT_VOLUME]: host(number),
  [StoreKey.AUDIO_PLAYOUT_RATE]: host(number),
  [StoreKey.AUDIO_PLAYOUT_PITCH]: host(number),
  [StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS]: run(flag),
  [StoreKey.AUDIO_MATERIAL_PLAYER_LIST]: machine(anything),
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING]: machine(flag),
  /** "": none. */
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX]: machine(either(word(""), number)),
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_SECONDS]: machine(anything),
  [StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID]: machine(text),

  // AI decoration
  [StoreKey.AI_DECORATE_BACKGROUND_STATUS]: host(text),
  [StoreKey.AI_DECORATE_BACKGROUND_SOURCE]: host(record({ sourceInfo: listOf(roomPicture) })),
  [StoreKey.AI_DECORATE_TRIGGER_TYPE]: host(text),
  [StoreKey.AI_DECORATE_BACKGROUND_INFO_LIST]: host(listOf(roomPicture)),
  [StoreKey.AI_DECORATE_CARD]: shift(record({ card: roomPicture, isByHand: flag })),
  [StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME]: host(text),
  [StoreKey.RUNNING_TIMERS]: host(listOf(runningTimer)),

  // layout, tips and one-time marks
  [StoreKey.PANEL_RIGHT_WIDTH]: machine(anything),
  [StoreKey.LAYOUT_RIGHT_WIDTH]: machine(anything),
  [StoreKey.LAYOUT_LEFT_TOP_HEIGHT]: machine(number),
  [StoreKey.LAYOUT_RIGHT_TOP_HEIGHT]: machine(number),
  [StoreKey.HIDE_MEIYAN_DOCUMENT_TIPS]: machine(flag),
  [StoreKey.HIDE_VOLCONTROL_DOCUMENT_TIPS]: machine(flag),
  [StoreKey.HIDE_AI_DECORATE_DOCUMENT_TIPS]: machine(flag),
  [StoreKey.STREAM_RESOLUTION_1080_TIPS_SHOWN]: machine(flag),
  [StoreKey.DETECTNO_SOUND_CHECKED_IN_CONFIRM]: machine(flag),
  [StoreKey.AUTH_1080P_CHECKED_IN_CONFIRM]: machine(anything),
  [StoreKey.GROUP_DELETE_TIPS]: machine(flag),
  [StoreKey.HIDE_SYNCHRON_UPLOAD_SCENE_TIPS]: machine(flag),
  [StoreKey.TEMPORARY_GUIDE_DATA]: machine(anything),
  "comment-page": machine(panelLook),
  "active-user-page": machine(panelLook),
  "reward-detail": machine(panelLook),
  "reward-rank": machine(panelLook),

  // files and updates
  [StoreKey.LOCAL_SAVE_SCENE_RESOURCE_PATH]: machine(text),
  [StoreKey.LOCAL_INSTALLER_VERSION_INFO]: machine(
    record({ version: text }, { files: listOf(object) }),
  ),
  [StoreKey.LOCAL_UPDATE_PROGRESS_INFO]: machine(
    record({ percent: number, transferred: number, total: number }),
  ),
};

/** Nothing is looked for until the service has said how. */
const detectConfig = {
  regex: "",
  enable: false,
  minVersion: "",
  maxVersion: "",
  detectTipConfig: [],
};

/** Remote switches; the workbench writes them when the engine starts. */
const featureSwitches = {
  enableAiCopilot: false,
  enableNewCommodityList: false,
  disableOverrideKorrinEnv: false,
  disableMicroModuleSandbox: false,
  enableSaveCacheFilePeriodically: true,
  enableDetectNetworkUnavailable: true,
  unableMyFilterSpliteControl: true,
  enableRunWithTest: false,
  enableHotStreamExceptionAndDegrade: false,
  enableSupport4K: false,
  enableGreenAuto: false,
  enableRecordCommonLog: false,
  permitQVRemoveYQReg: true,
  disableTextElement: false,
  /** Megabytes; -1 = no limit. */
  localMediaMaxSize: -1,
  lowestPowerLevelForGreenScreen: 3,
  enableClientMixStreamVideo: true,
  enableClientMixStreamVideoTimer: true,
  disableRapidMode: false,
  rapidModeForceOpen: false,
  enableLiveCopilotAutoDetect: false,
  enableCacheManagerSw: true,
  enableSegmentLongLeg: true,
  enableMobileCamera: true,
  enableStreamUnitChange: true,
  webglPlayerFrameRate: 60,
  enableSystemBrowserErrorTip: true,
  enableShowHwEncode: false,
};
export type FeatureSwitches = typeof featureSwitches;

/**
 * The stores by the names of their files in the data folder ("feature-switch" is feature-switch.json), which
 * stay. `config` is the default store.
 */
export const storedValues = {
  config,
  downloader: {
    /** Where a downloaded address lies; of an archive each of its files. */
    [StoreKey.DOWNLOADER_FILE_MAP]: machine(mapOf(either(text, listOf(text)))),
    [StoreKey.UNFINISHED_DOWNLOAD_TASKS]: machine(mapOf(downloadTask)),
    [StoreKey.GAME_FOLDERS]: machine(listOf(text)),
  },
  tempFile: {
    [StoreKey.LOCAL_COPY_FILES]: machine(mapOf(text)),
    /** Addresses of local pictures at the service. */
    [StoreKey.LOCAL_IMAGE_SOURCE_UPLOADED]: machine(mapOf(text)),
  },
  /** The host's own keys over the default ones. */
  shortcut: { [StoreKey.CUSTOM_SHORTCUTS]: machine(members) },
  /** `windows.<window type>.baseInfo`: where each window stood last. */
  windowConfig: { windows: run(members) },
  "feature-switch": switchRows(featureSwitches),
  "before-live-detect": {
    showEntry: run(flag, false),
    config: run(detectEntry, { ...detectConfig, detectActionConfig: [] }),
  },
  "during-live-detect": {
    cachedDetectData: run(listOf(detectedException), []),
    pendingDetectData: run(listOf(detectedException), []),
    /** Milliseconds. */
    latestCheckedDetectTimestamp: run(text),
    /** The live in which they were detected. */
    liveId: machine(text),
    config: machine(detectEntry, detectConfig),
  },
  "after-live-review": {
    config: machine(detectEntry, {
      regex: "",
      enable: false,
      minVersion: "",
      maxVersion: "",
      reviewConfig: [],
    }),
  },
  /** What the service has said last: it serves while that is slow or gone. */
  "last-answers": {
    /** By the names of `QvConfigIds`. */
    documents: machine(mapOf(members)),
    /** The service's own pages that the workbench shows to this host. */
    pageModules: host(mapOf(record({ name: text, url: listOf(text) }, { runtime: anything }))),
  },
  /** The address of the commodity list opened last. */
  commodity: { commodityListUrl: run(text, "") },
  "user-guide": {
    guideConfigs: run(listOf(anything), []),
    userGuideStorage: machine(members, {}),
    userGuideSetting: machine(record({ hasTourGuideFinished: flag }), {
      hasTourGuideFinished: false,
    }),
  },
  "live-copilot": {
    hasOpened: shift(flag, false),
    sessionId: shift(text, ""),
    chatCache: host(record({ messages: listOf(anything), messageInteractionMap: object }), {
      messages: [],
      messageInteractionMap: {},
    }),
  },
  /** Beauty configuration kept for reconnects and child windows. */
  configLocal: {
    [StoreKey.FILTER_CONFIG_HANDLE_DATA]: run(object),
    [StoreKey.CONFIG_HANDLE_PARAMS]: run(members),
    [StoreKey.CONFIG_LOCAL_CAMERA_PYXO]: machine(mapOf(text)),
  },
  /** What the experience tracker was told to report. */
  "oqm-config": { config: run(members) },
  "rapid-mode": {
    rapidConfig: machine(anything),
    liveMode: machine(valueOf(LiveMode), LiveMode.NORMAL),
    improve1080p: machine(flag, false),
  },
  /** What the engine was started with last, for reconnects. */
  "sdk-config": { config: machine(anything), powerConfig: machine(anything) },
  /** Notices given once. */
  "state-mark": {
    /** A processor that may crash. */
    cpu: machine(record({ name: text, bios: record({}, { year: anything }), hasCrashRisk: flag })),
    costTracker: machine(record({ cachedTypes: listOf(text) })),
  },
  /** A text source being edited when its window went. */
  "source-edit": { historyEditText: host(object) },
} satisfies Record<string, Readonly<Record<string, StoredValue<unknown>>>>;

function switchRows<Values extends Readonly<Record<string, boolean | number>>>(values: Values) {
  const rowsOf = Object.entries(values).map(([key, value]) => [
    key,
    machine<boolean | number>(typeof value === "boolean" ? flag : number, value),
  ]);
  return Object.fromEntries(rowsOf) as {
    readonly [Key in keyof Values]: WithFallback<Values[Key]>;
  };
}

export type StoreName = keyof typeof storedValues;

/** What is read from a store, by its keys. */
export type ValuesOf<Name extends StoreName> = {
  -readonly [Key in keyof (typeof storedValues)[Name] & string]: ReadFrom<
    (typeof storedValues)[Name][Key]
  >;
};
type ReadFrom<Row> =
  Row extends WithFallback<infer Type>
    ? Type
    : Row extends StoredValue<infer Type>
      ? Type | undefined
      : never;

type Kind = Partial<Pick<StoredValue<unknown>, "lives" | "of">>;

/** The keys of a store whose values live so long, or belong to such a one. */
export const keysOf = <Name extends StoreName>(name: Name, kind: Kind) =>
  Object.entries<StoredValue<unknown>>(storedValues[name])
    .filter(([, { lives, of }]) => lives === (kind.lives ?? lives) && of === (kind.of ?? of))
    .map(([key]) => key as keyof ValuesOf<Name> & string);

export const storeNames = Object.keys(storedValues) as readonly StoreName[];

/** A key of the table that no store holds has been forgotten here. */
type Forgotten = Exclude<StoreKey, { [Name in StoreName]: keyof ValuesOf<Name> }[StoreName]>;
null satisfies [Forgotten] extends [never] ? null : Forgotten;
