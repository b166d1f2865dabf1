import type {
  DetectFinding,
  DetectRequest,
  DetectResult,
  OptimizeOutcome,
} from "#common/diagnosis.ts";
import type { DetectedException, ExceptionActionType } from "#common/exceptions.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { NetworkState } from "#common/stream.ts";
import { WindowType } from "#common/windowType.ts";
import type { Statistics } from "#platform/media/protocol.ts";
import {
  flag,
  named,
  question,
  record,
  text,
  value,
  whole,
  type WindowContract,
} from "#windows/contract.ts";

export const RoomStatusDetailTab = {
  NETWORK: "network",
  PERFORMANCE: "performance",
  DRIVER: "driver",
  STATUS: "status",
  BEFORE_LIVE_DETECT: "before-live-detect",
  DETECT: "detect",
} as const;
export type RoomStatusDetailTab = (typeof RoomStatusDetailTab)[keyof typeof RoomStatusDetailTab];

/** The engine's figures, once a second, and what the workbench knows besides. */
export interface RoomStatus extends Statistics {
  readonly netWorkState?: NetworkState;
  /** JSON of `DegradeEntry[]`: how the stream was lightened since it began, oldest first. */
  readonly performanceControlInfo: string;
  /** Two devices push this live, and viewers see this one. */
  readonly hotStreamIsMain: boolean;
}

/** A step by which the program does with less, as the service has set it. */
export interface DegradeEntry {
  readonly enable?: unknown;
  readonly level?: number;
  /** What the host reads. */
  readonly tooltip?: string;
  /** Seconds. */
  readonly duration?: number;
  readonly perf?: {
    readonly externalAppCount?: number;
    readonly currentCpu?: number;
    readonly minFpsForCamera?: number;
    readonly minFpsFor1080p?: number;
    readonly minFpsFor720p?: number;
    readonly fpsLimit?: number | string;
    readonly closeMeizhuang?: unknown;
    readonly closeBlurAI?: unknown;
  };
  readonly maxAnchorLevel?: number | string;
  readonly blackUidList?: readonly unknown[];
}

/** A check of everything that somebody asks for. The assistant's window asks in the same words. */
export const diagnosisMessages = {
  /** The answers come as `EVENT_BEFORE_LIVE_DETECT_RESULT`, one for each category. */
  RUN_BEFORE_LIVE_DETECT: named<[task: DetectRequest]>(),
  STOP_BEFORE_LIVE_DETECT: named<[]>(),
} as const;

/** Carries out what mends a finding. */
export const diagnosisQuestions = {
  BEFORE_LIVE_DETECT_OPTIMIZE: question<[finding: DetectFinding], OptimizeOutcome>(),
} as const;

/** How machine, line and stream are doing, and what was found wrong with them. */
export const roomStatus = {
  type: WindowType.ROOM_STATUS_DETAIL,
  opened: {
    tabName: value<RoomStatusDetailTab>(),
    meiyanSetting: record<{ isOpenBlurAI: boolean; isOpenCameraMeiZhuang: boolean }>(),
  },
  says: {
    ...diagnosisMessages,
    /** The window is there and listens, or it goes. Exceptions come while it is open. */
    [WindowEvent.EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY]: { open: flag },
    /** The button of an exception. */
    [WindowEvent.EVENT_CALL_DETECT_ACTION]: {
      actionType: value<ExceptionActionType>(),
      args: value<NonNullable<DetectedException["data"]>["args"]>(),
    },
    /** Costly effects go from all cameras: `setting` is written into their beauty filters. */
    [IpcChannel.EVENT_PERFORMANCE_CONTROL]: { setting: record<object>(), action: text },
  },
  asks: { ...diagnosisQuestions },
  hears: {
    /** The host asks for another part while the window is open. */
    SHOW_TAB: { tabName: value<RoomStatusDetailTab>() },
    [WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT]: whole<DetectedException>(),
    /** Exceptions from before the window opened wait in the store, under `pendingDetectData`. */
    [WindowEvent.EVENT_LOAD_PENDING_DETECTED_EXCEPTION]: {},
    [WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT]: { data: record<DetectResult>() },
  },
  shows: { [IpcChannel.EVENT_UPDATE_ROOM_STATUS]: { newStatus: record<RoomStatus>() } },
} as const satisfies WindowContract;
