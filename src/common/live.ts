/** `liveStatus` returned by the live check and live info calls. */
export const LiveStatus = {
  NOT_EXIST: -1,
  LIVE: 0,
  END: 1,
  APPOINTMENT: 2,
  PAUSE: 3,
  NOTSTART: 4,
} as const;
export type LiveStatus = (typeof LiveStatus)[keyof typeof LiveStatus];

/** `roomStatus` of the current live detail. */
export const LiveRoomStatus = {
  READY: 0,
  LIVING: 1,
  END: 2,
  OUTDATED: 3,
} as const;
export type LiveRoomStatus = (typeof LiveRoomStatus)[keyof typeof LiveRoomStatus];

/** Live mode of the "rapid-mode" store (SPEED is rapid mode). */
export const LiveMode = {
  NORMAL: 0,
  SPEED: 1,
} as const;
export type LiveMode = (typeof LiveMode)[keyof typeof LiveMode];

/** What happened to the live session, carried by the live-detail-changed message. */
export const LiveDetailMode = {
  EDIT: "edit",
  CANCEL: "cancel",
  CREATE: "create",
  SELECT: "select",
} as const;
export type LiveDetailMode = (typeof LiveDetailMode)[keyof typeof LiveDetailMode];

/** Whether a live was running when the engine went away. */
export const LiveStartState = {
  LIVE_NOT_START: 0,
  LIVE_STARTED: 1,
} as const;
export type LiveStartState = (typeof LiveStartState)[keyof typeof LiveStartState];

/** `streamStatus` of an entry of the host's live list. */
export const StreamStatus = {
  READY: 0,
  LIVING: 1,
  END: 2,
} as const;
export type StreamStatus = (typeof StreamStatus)[keyof typeof StreamStatus];

/** Source of a start request for an interactive package. */
export const IsvSource = {
  GAME: "game",
} as const;
export type IsvSource = (typeof IsvSource)[keyof typeof IsvSource];

/**
 * Status of an interactive game package that the workbench reports back to the window that asked.
 */
export const IsvEntityStatus = {
  UNDOWNLOAD: 0,
  DOWNLOADING: 1,
  DOWNLOADED: 2,
  RUNNING: 3,
} as const;
export type IsvEntityStatus = (typeof IsvEntityStatus)[keyof typeof IsvEntityStatus];

/** Mode of a pasted card from the service: its picture is used only in mode ENABLE. */
export const EnableState = {
  ENABLE: 0,
  UNABLE: 1,
} as const;
export type EnableState = (typeof EnableState)[keyof typeof EnableState];

/** Sub-types of the service's push messages. Misspelt names are as the service has them. */
export const PushMessageType = {
  STOPPED: 10001,
  STREAM_SUCCESS_OR_STOPPED: 10002,
  HOT_STREAM_SUCCESS_OR_STOPPED: 880000281,
  HOT_STREAM_MERGE_SWITCH: 880000295,
  STREAM_UINT_CHANGE: 880000301,
  UPLOAD_LOG: 188688,
  LOW_QUALITY_NOTICE: 199999,
  MAIN_SUPPOT_DOWN_GRADE: 188689,
  SHORT_VIDEO_UPDATE: 30006,
  STOP_SHORT_VIDEO: 880000090,
  P2P_PYXO_ROOMINFO: 151001,
  STUDIO_VIOLATION: 167704,
  BLACK_SCREEN_SLIENT_VIOLATION: 167706,
  SAFE_CALL: 167703,
  ERROR_CORRECTION: 167705,
  AIINFORMCARD: 16666,
  LINKMIC_GAME_MSG: 121212,
  NEW_BCLINKMIC_MSG: 66666,
  INTERACTIVE_MATERIAL: 51001,
  GLOBAL_ANCHOR_TOTAL: 880000125,
  HAND_ENVELOPES: 12366,
  PYXO_SNAPSOT: 880000237,
  REWARD_ALPHA_PLAYER: 880000238,
  BM_TOAST: 880000262,
  OPEN_H5_URL: 880000263,
  FANS_INTERACTION: 881000261,
  PASTER_REAL: 880000274,
  VIDEO_UPLOAD: 880000286,
  LINKAGE_GAME: 880000284,
  LOW_QUALITY_NOTICE_V2: 1880001,
  REMOTE_HANDLE: 999999999,
  AUDIO_SETTINGS_GET: 1880005,
  AUDIO_SETTINGS_UPDATE: 1880006,
} as const;
export type PushMessageType = (typeof PushMessageType)[keyof typeof PushMessageType];

/** A live of this business type cannot be resumed on the desktop. */
export const LiveBizType = {
  CHATROOM: "chatroom",
} as const;
export type LiveBizType = (typeof LiveBizType)[keyof typeof LiveBizType];

/** Receiver of a toast push message; the host shows it for ANCHOR and ALL. */
export const ToastReceiver = {
  ANCHOR: "anchor",
  USER: "user",
  ALL: "all",
} as const;
export type ToastReceiver = (typeof ToastReceiver)[keyof typeof ToastReceiver];

/** What the service wants when the devices of a guaranteed live cannot be kept together. */
export const HOT_STREAM_DEGRADE_MODE = {
  reportAndDegrade: "1",
  reportNotDegrade: "0",
  notReportAndDegrade: "-1",
} as const;

/** Push messages about the arriving stream. */
export const LIVE_STREAM_CALLBACK = {
  LIVE_STREAM_CALLBACK_SUCCESS: "liveVideoStreamRestore",
  LIVE_STREAM_CALLBACK_STOPPED: "liveVideoStreamBreak",
} as const;

export const LimitInfoType = { VIRTUAL_CAMERA: "virtualCamera" } as const;

export const LimitInfoStatus = { START: 1, END: 2 } as const;

/** A live as the service describes it and other windows hand it over. */
export interface LiveDetail {
  id: string;
  title?: string;
  /** The host's own. */
  userNick?: string;
  /** Addresses and words that viewers see beside the title. */
  coverImg?: string;
  location?: string;
  /** Names its push messages and comments. */
  topic?: string;
  /** Milliseconds since 1970. */
  startTime?: number;
  roomStatus?: LiveRoomStatus;
  landscape?: boolean;
  accountId?: string;
  /** Only the host's own people see it. */
  onlyPrivacy?: boolean;
}
