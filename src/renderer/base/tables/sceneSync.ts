/** Scenes on their way to the service and back. */

/** One source's file. */
export const SceneUploadState = {
  UPLOAD_NO: "UPLOAD_NO",
  UPLOAD_WAIT: "UPLOAD_WAIT",
  UPLOAD_SUCCESS: "UPLOAD_SUCCESS",
  UPLOAD_ERROR: "UPLOAD_ERROR",
  DOWN_WAIT: "DOWN_WAIT",
  DOWN_SUCCESS: "DOWN_SUCCESS",
  DOWN_ERROR: "DOWN_ERROR",
} as const;
export type SceneUploadState = (typeof SceneUploadState)[keyof typeof SceneUploadState];

/** A scene that is being kept. */
export const SceneFileSyncState = {
  NORMAL: "NORMAL",
  RUNNING: "RUNNING",
  FAIL: "FAIL",
  SUCCESS: "SUCCESS",
  ERROR: "ERROR",
} as const;
export type SceneFileSyncState = (typeof SceneFileSyncState)[keyof typeof SceneFileSyncState];

/** A scene that is being fetched. */
export const SceneDownloadState = {
  NORMAL: "NORMAL",
  START_DOWNLOAD: "START_DOWNLOAD",
  IS_DOWNLOAD: "IS_DOWNLOAD",
  WAIT_S: "WAIT_S",
  WAITING: "WAITING",
} as const;
export type SceneDownloadState = (typeof SceneDownloadState)[keyof typeof SceneDownloadState];

/** Whether a file may be kept. */
export const FileCheckResult = {
  SUCCESS: "SUCCESS",
  OVER_SIZE_MAX: "OVER_SIZE_MAX",
  OVER_SIZE_MIN: "OVER_SIZE_MIN",
  NO_FILE: "NO_FILE",
  ERROR: "ERROR",
} as const;
export type FileCheckResult = (typeof FileCheckResult)[keyof typeof FileCheckResult];

/** What took the place of a file that was gone. */
export const MissingFileState = { NO_FILE: 0, FILE_SUC: 1, FILE_FAIL: 2 } as const;
export type MissingFileState = (typeof MissingFileState)[keyof typeof MissingFileState];

/** Scenes kept at the service; each with the scene's id and the milliseconds it took. */
export const SceneSyncEvent = {
  SYNC_UPLOAD_SCENE: "SYNC_UPLOAD_SCENE",
  SYNC_DOWNLOAD_SCENE_FILE: "SYNC_DOWNLOAD_SCENE_FILE",
  SYNC_SCENE_END: "SYNC_SCENE_END",
} as const;
