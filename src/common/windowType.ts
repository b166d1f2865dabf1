/** The kinds of window. The value names the page that the window shows and stands in stored data. */
export const WindowType = {
  LOGIN: "login",
  LOGIN_REDIRECT: "login-redirect",
  CREATE_SOURCE: "create-source",
  STREAMING: "streaming",
  STREAMING_CONTAINER: "streaming-container",
  SOURCE_EDIT: "source-edit",
  GLOBAL_STREAM_SETTING: "global-stream-setting",
  ABOUT: "about",
  FILTER_EDIT: "filter-edit",
  ROOM_STATUS_DETAIL: "room-status-detail",
  VOLCONTROL_DETAIL: "volcontrol-detail",
  WORKER: "worker",
  IFRAME_MODAL: "iframe-modal",
  AUDIO_PLAYER: "audio-player",
  SHARED_PAGE_MODAL: "shared-page-modal",
  COMMENT_PAGE: "comment-page",
  REWARD_DETAIL: "reward-detail",
  REWARD_RANK: "reward-rank",
  SYSTEM_CONFIG: "system-config",
  TRANSFORM_EDITOR: "transform-editor",
  INTERACT_MATERIAL: "interact-material",
  EFFECT_MATERIAL: "effect-material",
  LINKMIC: "linkmic",
  LINKMIC_LIST: "linkmic-list",
  PROJECTION_DISPLAY: "projection-display",
  CRASH_REPORT: "crash-report",
  LIVE_RECORDER: "live-recorder",
  AUDIO_PLAYOUT: "audio-playout",
  SHORTCUT_SETTING: "shortcut-setting",
  ATMOSPHERE_AUDIO_MATERIAL: "atmosphere-audio-material",
  ACTIVE_USER_PAGE: "active-user-page",
  ACTIVE_USER_DETAIL_PAGE: "active-user-detail-page",
  AI_DECORATE: "ai-decorate",
  AI_COPILOT: "ai-copilot",
  MATTING_EDIT: "matting-edit",
  GREEM_MATERIAL: "green-material",
  CLIENT_UPDATER: "client-updater",
  SETTLE: "settle",
} as const;
export type WindowType = (typeof WindowType)[keyof typeof WindowType];

/** What a projection window shows; the projection titles are keyed by it. */
export const ProjectionKind = {
  SCENE: "scene",
  SOURCE: "source",
  CAMERA_SOURCE: "cameraSource",
  LINKMIC: "linkmic",
} as const;
export type ProjectionKind = (typeof ProjectionKind)[keyof typeof ProjectionKind];

/** The titles of projections that have no name of their own. */
export const PROJECTION_TITLES: Readonly<Record<ProjectionKind, string>> = {
  [ProjectionKind.SCENE]: "场景投屏",
  [ProjectionKind.SOURCE]: "元素投屏",
  [ProjectionKind.CAMERA_SOURCE]: "",
  [ProjectionKind.LINKMIC]: "连麦投屏",
};
