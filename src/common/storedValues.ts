import type { Cookie } from "#common/cookie.ts";
import type { DownloadTask } from "#common/downloadTask.ts";
import type { DetectedException } from "#common/exceptions.ts";
import { type LiveDetail, LiveMode } from "#common/live.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import type { AudioChannels, AudioMode, Piece } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { FrameRate, Resolution } from "#common/streamSettings.ts";
import type { StreamingState } from "#common/streamState.ts";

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
  /** What is read where nothing is stored. */
  readonly fallback?: Type;
}
interface WithFallback<Type> extends StoredValue<Type> {
  readonly fallback: Type;
}

function rows(lives: StoredValue<unknown>["lives"], of: StoredValue<unknown>["of"]) {
  function row<Type>(): StoredValue<Type>;
  function row<Type>(fallback: Type): WithFallback<Type>;
  function row<Type>(fallback?: Type) {
    return fallback === undefined ? { lives, of } : { lives, of, fallback };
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

/** Members as their writer has them. */
type Document = Readonly<Record<string, unknown>>;
/** As the service has sent it: who reads it checks it. */
type Remote = unknown;
type Files = Readonly<Record<string, string>>;
/** How the host has set a panel of the live room, docked or in its own window. */
export interface PanelLook {
  opacity?: number;
  fontScale?: number;
  [setting: string]: unknown;
}

const config = {
  // application and machine information
  [StoreKey.LIVE_SDK_VERSION]: machine<string>(),
  [StoreKey.APP_READY]: machine<boolean>(),
  [StoreKey.APP_NAME]: machine<string>(),
  [StoreKey.APP_VERSION]: machine<string>(),
  [StoreKey.APP_HOME]: machine<string>(),
  [StoreKey.APP_PLATFORM]: machine<string>(),
  [StoreKey.APP_INFO]: run<Document>(),
  [StoreKey.APP_EXE_PATH]: machine<string>(),
  [StoreKey.APP_USER_DATA_HOME]: machine<string>(),
  [StoreKey.APP_DOWNLOAD_HOME]: machine<string>(),
  [StoreKey.APP_TEMP_FILE_HOME]: machine<string>(),
  [StoreKey.APP_METRICS_INFO]: machine<readonly object[]>(),
  /** Milliseconds since 1970, as all times here. */
  [StoreKey.APP_START_TIME]: machine<number>(),
  [StoreKey.APP_START_TIME_LIVE]: machine<number>(),
  [StoreKey.APP_RUN_TEST]: machine<boolean>(),
  [StoreKey.APP_RUN_MODE]: machine(),
  [StoreKey.APP_EXIT_TIME]: machine<number>(),
  /** Of the first screen, without the desktop's own bars. */
  [StoreKey.MAIN_SCREEN_SIZE]: machine<{ width: number; height: number }>(),
  /** JSON: a list of names. */
  [StoreKey.HARDWARE_GRAPHICS_LIST]: machine<string>(),
  [StoreKey.CPU_POWER]: machine<number>(),
  [StoreKey.GPU_POWER]: machine<number>(),
  [StoreKey.CURRENT_GPU]: machine<string>(),
  [StoreKey.IS_FORCE_DISCRETECARD]: machine<boolean>(),
  [StoreKey.IS_OPENCL_SUPPORTED]: machine<boolean>(),
  /** The usage-tracking service's name for this machine. */
  yqdid: machine<string>(),

  // processes and windows
  [StoreKey.MAIN_PROCESS_PID]: machine<number>(),
  [StoreKey.CRASH_PROCESS_PID]: run<string>(),
  [StoreKey.STREAMING_PROCESS_PID]: machine<number>(),
  [StoreKey.UTILITY_PROCESS_PID]: machine<number>(),
  [StoreKey.SUPPORT_SERVER_PORT]: run<number>(),
  [StoreKey.STEAMING_WIN_ID]: run<number>(),
  [StoreKey.COMMENTS_WIN_ID]: machine<number>(),
  [StoreKey.STREAMIING_WIN_SIZE_X]: machine<number>(),
  [StoreKey.AUDIO_PLAYER_WINDOW_ID]: machine<number>(),
  [StoreKey.AUDIO_PLAYOUT_WINDOW_ID]: machine<number>(),
  [StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID]: machine<number>(),
  [StoreKey.PROCESS_EXIT_TIMEOUT]: machine<number>(),

  // environment and diagnostics
  [StoreKey.LIVE_ANCHOR_ENV]: machine<"online" | "pre">(),
  [StoreKey.IS_QST_NET]: machine<boolean>(),
  [StoreKey.OPEN_DEV_TOOLS]: machine<boolean>(),
  [StoreKey.DO_COLLECT_PERFORMANCE]: machine<boolean>(),
  [StoreKey.OPEN_COLLECT_PERFORMANCE]: machine<boolean>(),
  [StoreKey.DO_NOT_HIDE_FILTER_PROPERTY]: machine<boolean>(),
  /** Kilobytes. */
  [StoreKey.LOG_LIMIT_SIZE]: machine<number>(),

  // login and host
  /** Somebody is signing in; a program that ended meanwhile signs nobody in. */
  [StoreKey.LOGIN]: run<boolean>(),
  [StoreKey.LOGIN_LAST_ID]: machine<string>(),
  [StoreKey.LOGIN_ID]: login<string>(),
  [StoreKey.LOGIN_NAME]: login<string>(),
  [StoreKey.LOGIN_COOKIE]: login<readonly Cookie[]>(),
  [StoreKey.SESSION_COOKIES]: machine<Readonly<Record<string, number>>>(),
  [StoreKey.LOGIN_SUCCESS]: run<"true">(),
  [StoreKey.MAIN_USER_ID]: shift<string>(),
  [StoreKey.ANCHOR_LEVEL]: host<string>(),
  [StoreKey.FANS_NUM]: shift(),
  [StoreKey.PXBANK_ACCOUNTS]: host(),
  [StoreKey.IS_LOGOUT_WHEN_APP_EXIT]: machine<boolean>(),

  // current live session: it may be managed by a host's other account, too
  [StoreKey.CURRENT_LIVE_ID]: run<string>(),
  [StoreKey.CURRENT_LIVE_DETAIL]: run<LiveDetail>(),
  [StoreKey.CURRENT_LIVE_DETAIL_STR]: run<string>(),
  [StoreKey.CURRENT_LIVE_EXT_INFO]: run<string>(),
  [StoreKey.SHOWN_CARDS]: run<readonly string[]>(),
  [StoreKey.REMOVED_CARD]: host<string>(),
  [StoreKey.CURRENT_STREAMING_STATUS]: run<StreamingState>(),
  [StoreKey.INTERRUPTED_LIVE]: host<{
    liveId: string;
    userId: string | undefined;
    /** By himself, before the program ended. */
    isPaused: boolean;
  }>(),
  /** Written and taken up by the call's own room. */
  [StoreKey.CURRENT_CALL]: run<object>(),
  [StoreKey.ALLOWED_INCOMING_CALL]: run<boolean>(),
  [StoreKey.ROOM_STATUS]: machine(),
  [StoreKey.RECORD_STATUS]: run<number>(),
  [StoreKey.HOT_STREAM_IS_MAIN_STR]: run<"main" | "sub">(),
  [StoreKey.HOT_STREAM_URL]: run<string>(),
  [StoreKey.IS_HOT_STREAM]: run<boolean>(),
  [StoreKey.STREAM_DELAY_SECOND]: shift<number>(),
  [StoreKey.LIVE_STREAM_FAILED_TIME]: machine<number>(),
  [StoreKey.LIVE_STREAM_FAILED_RETRY_COUNT]: machine<number>(),
  [StoreKey.CURRENT_GAME_ID]: machine<string>(),
  [StoreKey.LINK_MIC_LAST_CALL_ROOMID]: host<string>(),
  [StoreKey.LINK_MIC_LAST_CHANNELID]: host<string>(),
  [StoreKey.LIGHT_PUBLISH_DATA]: host<Document>(),

  // stream settings
  [StoreKey.USER_STREAM_SETTING]: run<Document>(),
  [StoreKey.USER_OUTPUT_RESOLUTION]: machine<Resolution>(),
  [StoreKey.LAST_STREAM_RESOLUTION]: machine<Resolution>(),
  [StoreKey.USER_STREAM_FPS]: machine<FrameRate>(),
  [StoreKey.STREAMING_FPS]: machine(),
  [StoreKey.AUDIO_CHANNEL_USER_SELECTION]: machine<AudioChannels>(),
  [StoreKey.AUDIO_MODE_USER_SELECTION]: host<AudioMode>(),
  [StoreKey.OPEN_HW_ENCODE]: machine<boolean>(),
  [StoreKey.HARDWARE_ENABLE_FOR_1080]: machine<boolean>(),
  [StoreKey.GPU_DEFAULT_FOR_1080]: run<boolean>(),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID]: run<boolean>(),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1]: run<boolean>(),
  [StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_GREATER_OR_EQUAL_V4]: machine(),
  [StoreKey.ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG]: run<Remote>(),
  [StoreKey.SOFTWARE_SWITCH_HWCODEC_CONFIG]: run<Remote>(),
  [StoreKey.GPU_LIST_FOR_HWCODEC]: machine<Remote>(),
  [StoreKey.BLACK_LIST_DEVICEID_FOR_HARDWARECODEC]: machine<Remote>(),
  [StoreKey.OPEN_AUTO_TRACK]: machine<boolean>(),
  [StoreKey.ADD_EXISTING_SOURCE]: host<boolean>(),
  [StoreKey.IS_SUPPORT_RESIZE_WINDOW]: machine<boolean>(),
  [StoreKey.IS_DIRECTOR_MODE]: host<boolean>(),
  [StoreKey.HAS_PURE_FLOW]: machine<boolean>(),
  [StoreKey.CLOSE_PURE_FLOW]: machine<boolean>(),
  [StoreKey.SCENES_DATA]: machine(),

  // engine, rendering and crash recovery
  [StoreKey.IS_RESTORE_OVLIVESDK]: run<boolean>(),
  [StoreKey.OVLIVESDK_URI]: run<string>(),
  [StoreKey.CURRENT_NATIVE_RENDER_DEGRADE]: run<boolean>(),
  [StoreKey.NATIVE_RENDER_DEGRADE]: machine<boolean>(),
  [StoreKey.USE_STREAMING_CONTAINER_WINDOW]: machine<boolean>(),
  [StoreKey.USE_STREAMING_CONTAINER_WINDOW_GPU_LIST]: machine<Remote>(),
  [StoreKey.USE_SWAP_MEMORY_SETTING]: machine<boolean>(),
  /** Megabytes, by how much memory the machine has. */
  [StoreKey.JS_HEAP_MEM_LIMIT_CONFIG]: machine<Remote>(),
  [StoreKey.RELOAD_PAGE_LAST_TIME]: machine<number>(),
  [StoreKey.MAIN_CRASH_RELOAD_START_TIME]: run<number>(),
  [StoreKey.IS_CRASH_RELOAD_PAGE]: machine<boolean>(),
  [StoreKey.CRASH_REPORT_NUM]: machine(),
  [StoreKey.CRASH_REPORT_NUM_LIMIT]: machine<number>(),
  [StoreKey.REMOVE_YQ_REGEDIT]: machine<boolean>(),
  [StoreKey.CLOSE_TERMINAL_AI_TIME]: machine<number>(),
  /** Bytes. */
  [StoreKey.COMMENTPAGE_HEAP_MEM]: machine<number>(),
  [StoreKey.IFRAME_HEAP_MEM]: machine<number>(),
  /** Milliseconds. */
  [StoreKey.IFRAME_INTERACTIVE_TIME]: run<number>(),

  // remote configuration kept locally
  [StoreKey.SERVER_CONFIG]: machine(),
  [StoreKey.NODESDK_CONFIG]: run(),
  [StoreKey.SDK_CONFIG]: run(),
  [StoreKey.MODULE_CONFIG]: machine(),
  [StoreKey.AUDIO_PLAYOUT_CONFIG]: run<Document>(),
  [StoreKey.AUDIO_PLAYOUT_UPDATE]: run<boolean>(),
  /** JSON. */
  [StoreKey.IMAGE_ENHANCE_CONFIG]: run<string>(),
  [StoreKey.BEAUTY_CONFIG]: run<Document>(),
  [StoreKey.EFFECT_CONFIG]: machine<{ isEnableEffect: boolean }>(),
  [StoreKey.COMPUTING_POWER_SERVER_CONFIG]: run(),
  "computing-power-server-config": run(),
  "computing-power-qv-config": run(),
  [StoreKey.RESOURCE_LEVEL]: run<number | string>(),
  [StoreKey.RESOURCE_LEVEL_CONFIG]: machine<Remote>(),
  [StoreKey.ZBT_STREAM_SUCCESS_RATE_CONFIG]: machine<Remote>(),
  [StoreKey.VIRTUAL_CAMERA_LIMIT_LEVEL]: machine<number>(),
  [StoreKey.START_STREAM_ERROR_NUM_LIMIT]: machine<number>(),
  /** Kilobytes. */
  [StoreKey.SYNCHRON_SCENE_FILE_MAX_SIZE]: machine<number>(),

  // remote switches kept locally
  [StoreKey.ENABLE_PLAY_GIFT_EFFECTS]: machine<boolean>(),
  [StoreKey.ENABLE_PLAY_FACE_GIFT_EFFECTS]: machine<boolean>(),
  [StoreKey.ENABLE_CLOSE_MEIYAN_BY_VIRTUAL_CAMERA]: machine<boolean>(),
  [StoreKey.CLOSE_MEIYAN_BY_VIRTUAL_CAMERA]: run<boolean>(),
  [StoreKey.ENABLE_SILENT_UPDATE]: machine<boolean>(),
  [StoreKey.ENABLE_CUSTOM_MEIZHUANG]: machine<boolean>(),
  [StoreKey.ENABLE_CUSTOM_MEITI]: machine<boolean>(),
  [StoreKey.ENABLE_SUPPORT_SERVER]: machine<boolean>(),
  [StoreKey.ENABLE_SUPPORT_UPLOAD_LOG]: machine<boolean>(),
  [StoreKey.ENABLE_DUMP_AUDIO_DATA]: machine<boolean>(),
  [StoreKey.ENABLE_NEW_LIVE_EDIT]: machine<boolean>(),
  [StoreKey.ENABLE_CUSTOMER_SERVICE]: machine<boolean>(),
  [StoreKey.ENABLE_AUDIO_PLAYOUT]: machine<boolean>(),
  [StoreKey.ENABLE_PUSH_DELAY_STREAM]: run<boolean>(),
  [StoreKey.ENABLE_SOURCE_WARN_TIPS]: machine<boolean>(),
  [StoreKey.ENABLE_SCENE_SOURCE_REPORT]: machine<boolean>(),
  [StoreKey.ENABLE_VYLN_ALIGNED_TIMESTAMP]: machine<boolean>(),
  [StoreKey.ENABLE_HIDE_OPERATE_COMMODITY]: machine<boolean>(),
  [StoreKey.ENABLE_ICON_FLUCTUATION]: machine<boolean>(),
  [StoreKey.ENABLE_ANS_AI]: run<boolean>(),
  [StoreKey.ENABLE_CLIENT_UPDATE]: machine<boolean>(),
  [StoreKey.ENABLE_INCREMENT_UPDATE]: machine<boolean>(),
  [StoreKey.ENABLE_DEGRADE_DYNAMIC_FILTERS]: machine<boolean>(),
  [StoreKey.ENABLE_EXIT_SERVER]: machine<boolean>(),
  [StoreKey.ENABLE_VIRTUAL_CAMERA_LIMIT]: machine<boolean>(),
  [StoreKey.ENABLE_RETRY_REQUEST]: machine<boolean>(),
  [StoreKey.ENABLE_VIDEO_SLIDE]: machine<boolean>(),
  [StoreKey.ENABLE_VIDEO_SLIDE_RECORD]: machine<boolean>(),
  [StoreKey.ENABLE_DEGRADE_RTMP]: machine<boolean>(),
  [StoreKey.ENABLE_NEW_HOTSTREAM_CHECK]: machine<boolean>(),
  [StoreKey.ENABLE_NEW_EFFECT_MATERIAL]: machine<boolean>(),
  [StoreKey.ENABLE_NEW_COMMODITYLIST]: machine<boolean>(),
  [StoreKey.UNABLE_CHROME_AND_COLOR_FILTER]: machine<boolean>(),
  [StoreKey.UNABLE_SYNCHRON_SCENE]: machine<boolean>(),
  [StoreKey.CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE]: machine<boolean>(),

  // camera, beauty, filters, green screen and materials
  [StoreKey.GREEN_SCREEN_MATTING_IMAGE]: machine<boolean>(),
  [StoreKey.GREEN_SCREEN_DEFAULT_CONFIG]: machine<object>(),
  /** Cameras whose cloth is being measured. */
  [StoreKey.GRENN_SCREEN_LOADING_SOURCE]: run<readonly string[]>(),
  [StoreKey.INTERACT_MATERIAL_PATH]: host<string>(),
  [StoreKey.INTERACT_MATERIAL_PYXO_VERSION]: machine<string>(),
  [StoreKey.EFFECT_MATERIAL_PATH]: host<string>(),
  [StoreKey.EFFECT_MATERIAL_PYXO_VERSION]: machine(),
  [StoreKey.CAMERA_FILTER_MATERIALLIST]: machine<readonly object[]>(),
  [StoreKey.CAMERA_EFFECT]: machine<Remote>(),
  [StoreKey.CAMERA_EFFECT_PARAMS]: host<Document>(),
  [StoreKey.CAMERA_FILTER]: machine(),
  [StoreKey.LVJING_FILTER_ID_LIST]: machine<readonly string[]>(),
  [StoreKey.CAMERA_SETTING_BLURALPHATYPE]: host<number>(),
  [StoreKey.CAMERA_MEIYAN_FILTER_DEFAULT_SETTING]: host<{
    meiyanShape?: object;
    meitiShape?: object;
  }>(),
  [StoreKey.CAMERA_MEIYAN_AUTO_SAVE]: host<boolean>(),
  [StoreKey.NO_FILTER_ON_PRODUCT]: host<boolean>(),
  [StoreKey.CUSTOM_MEIZHUANG_CONFITM]: machine<boolean>(),
  [StoreKey.TEMPLATE_MY_CONFIG]: host<string>(),
  [StoreKey.FILTER_CONFIG_HANDLE_DATA]: run(),
  [StoreKey.CONFIG_HANDLE_PARAMS]: run(),

  // music, ambient sound and voice broadcast
  [StoreKey.AUDIO_PLAYER_LIST]: host<readonly Piece[]>(),
  [StoreKey.AUDIO_PLAYER_PLAYING]: machine<boolean>(),
  [StoreKey.AUDIO_PLAYER_PLAYING_INDEX]: host<number>(),
  [StoreKey.AUDIO_PLAYER_PLAYING_SECONDS]: machine(),
  [StoreKey.AUDIO_PLAYER_VOLUME]: machine<number>(),
  [StoreKey.MUTED_FOR_CALL]: host<boolean>(),
  [StoreKey.AUDIO_PLAYOUT_ENABLE]: host<boolean>(),
  [StoreKey.AUDIO_PLAYOUT_ENTER_ENABLE]: host<boolean>(),
  [StoreKey.AUDIO_PLAYOUT_COMMENT_ENABLE]: host<boolean>(),
  [StoreKey.AUDIO_PLAYOUT_LINKMIC_ENABLE]: host<boolean>(),
  [StoreKey.AUDIO_PLAYOUT_VOLUME]: host<number>(),
  [StoreKey.AUDIO_PLAYOUT_RATE]: host<number>(),
  [StoreKey.AUDIO_PLAYOUT_PITCH]: host<number>(),
  [StoreKey.AUDIO_PLAYOUT_LINKMIC_STATUS]: run<boolean>(),
  [StoreKey.AUDIO_MATERIAL_PLAYER_LIST]: machine(),
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING]: machine<boolean>(),
  /** "": none. */
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_INDEX]: machine<number | "">(),
  [StoreKey.AUDIO_MATERIAL_PLAYER_PLAYING_SECONDS]: machine(),
  [StoreKey.AUDIO_MATERIAL_PLAYER_SOURCE_ID]: machine<string>(),

  // AI decoration
  [StoreKey.AI_DECORATE_BACKGROUND_STATUS]: host<string>(),
  [StoreKey.AI_DECORATE_BACKGROUND_SOURCE]: host<{ sourceInfo: readonly RoomPicture[] }>(),
  [StoreKey.AI_DECORATE_TRIGGER_TYPE]: host<string>(),
  [StoreKey.AI_DECORATE_BACKGROUND_INFO_LIST]: host<readonly RoomPicture[]>(),
  [StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME]: host<string>(),
  [StoreKey.RUNNING_TIMERS]: host<readonly (readonly [uuid: string, end: number])[]>(),

  // layout, tips and one-time marks
  [StoreKey.PANEL_RIGHT_WIDTH]: machine(),
  [StoreKey.LAYOUT_RIGHT_WIDTH]: machine(),
  [StoreKey.LAYOUT_LEFT_TOP_HEIGHT]: machine<number>(),
  [StoreKey.LAYOUT_RIGHT_TOP_HEIGHT]: machine<number>(),
  [StoreKey.HIDE_MEIYAN_DOCUMENT_TIPS]: machine<boolean>(),
  [StoreKey.HIDE_VOLCONTROL_DOCUMENT_TIPS]: machine<boolean>(),
  [StoreKey.HIDE_AI_DECORATE_DOCUMENT_TIPS]: machine<boolean>(),
  [StoreKey.STREAM_RESOLUTION_1080_TIPS_SHOWN]: machine<boolean>(),
  [StoreKey.DETECTNO_SOUND_CHECKED_IN_CONFIRM]: machine<boolean>(),
  [StoreKey.AUTH_1080P_CHECKED_IN_CONFIRM]: machine(),
  [StoreKey.GROUP_DELETE_TIPS]: machine<boolean>(),
  [StoreKey.HIDE_SYNCHRON_UPLOAD_SCENE_TIPS]: machine<boolean>(),
  [StoreKey.TEMPORARY_GUIDE_DATA]: machine(),
  "comment-page": machine<PanelLook>(),
  "active-user-page": machine<PanelLook>(),
  "reward-detail": machine<PanelLook>(),
  "reward-rank": machine<PanelLook>(),

  // files and updates
  [StoreKey.LOCAL_SAVE_SCENE_RESOURCE_PATH]: machine<string>(),
  [StoreKey.LOCAL_INSTALLER_VERSION_INFO]: machine<{
    version: string;
    files?: readonly object[] | undefined;
  }>(),
  [StoreKey.LOCAL_UPDATE_PROGRESS_INFO]: machine<{
    percent: number;
    transferred: number;
    total: number;
  }>(),
};

/** For some versions of the program: what is looked for, and how it is told. */
interface DetectEntry {
  enable?: unknown;
  minVersion?: string;
  maxVersion?: string;
  regex?: string;
  detectTipConfig?: readonly unknown[];
  detectActionConfig?: readonly unknown[];
  reviewConfig?: readonly unknown[];
}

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
    [StoreKey.DOWNLOADER_FILE_MAP]: machine<Readonly<Record<string, string | readonly string[]>>>(),
    [StoreKey.UNFINISHED_DOWNLOAD_TASKS]: machine<Readonly<Record<string, DownloadTask>>>(),
    [StoreKey.GAME_FOLDERS]: machine<readonly string[]>(),
  },
  tempFile: {
    [StoreKey.LOCAL_COPY_FILES]: machine<Files>(),
    /** Addresses of local pictures at the service. */
    [StoreKey.LOCAL_IMAGE_SOURCE_UPLOADED]: machine<Files>(),
  },
  /** The host's own keys over the default ones. */
  shortcut: { [StoreKey.CUSTOM_SHORTCUTS]: machine<Document>() },
  /** `windows.<window type>.baseInfo`: where each window stood last. */
  windowConfig: { windows: run<Document>() },
  "feature-switch": switchRows(featureSwitches),
  "before-live-detect": {
    showEntry: run(false),
    config: run<DetectEntry>({ ...detectConfig, detectActionConfig: [] }),
  },
  "during-live-detect": {
    cachedDetectData: run<readonly DetectedException[]>([]),
    pendingDetectData: run<readonly DetectedException[]>([]),
    /** Milliseconds. */
    latestCheckedDetectTimestamp: run<string>(),
    /** The live in which they were detected. */
    liveId: machine<string>(),
    config: machine<DetectEntry>(detectConfig),
  },
  "after-live-review": {
    config: machine<DetectEntry>({
      regex: "",
      enable: false,
      minVersion: "",
      maxVersion: "",
      reviewConfig: [],
    }),
  },
  /** The address of the commodity list opened last. */
  commodity: { commodityListUrl: run("") },
  "user-guide": {
    guideConfigs: run<readonly unknown[]>([]),
    userGuideStorage: machine<Document>({}),
    userGuideSetting: machine({ hasTourGuideFinished: false }),
  },
  "live-copilot": {
    hasOpened: shift(false),
    sessionId: shift(""),
    chatCache: host({ messages: [] as readonly unknown[], messageInteractionMap: {} }),
  },
  /** Beauty configuration kept for reconnects and child windows. */
  configLocal: {
    [StoreKey.FILTER_CONFIG_HANDLE_DATA]: run<object>(),
    [StoreKey.CONFIG_HANDLE_PARAMS]: run<Document>(),
    [StoreKey.CONFIG_LOCAL_CAMERA_PYXO]: machine<Files>(),
  },
  /** What the experience tracker was told to report. */
  "oqm-config": { config: run<Document>() },
  "rapid-mode": {
    rapidConfig: machine<unknown>(),
    liveMode: machine<LiveMode>(LiveMode.NORMAL),
    improve1080p: machine(false),
  },
  /** What the engine was started with last, for reconnects. */
  "sdk-config": { config: machine<unknown>(), powerConfig: machine<unknown>() },
  /** Notices given once. */
  "state-mark": {
    /** A processor that may crash. */
    cpu: machine<{ name: string; bios: { year: unknown }; hasCrashRisk: boolean }>(),
    costTracker: machine<{ cachedTypes: readonly string[] }>(),
  },
  /** A text source being edited when its window went. */
  "source-edit": { historyEditText: host<object>() },
} satisfies Record<string, Readonly<Record<string, StoredValue<unknown>>>>;

function switchRows<Values extends object>(values: Values) {
  const rowsOf = Object.entries(values).map(([key, value]) => [key, machine<unknown>(value)]);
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
