/** Downloads as pages and the main process speak of them. */

/** What a message about a download says. */
export const DownloadTaskEvent = {
  RENDER_TO_MAIN_ADD_TASK: "RENDER_TO_MAIN_ADD_TASK",
  RENDER_TO_MAIN_STOP_TASK: "RENDER_TO_MAIN_STOP_TASK",
  MAIN_TO_RENDER_TASK_END: "MAIN_TO_RENDER_TASK_END",
  MAIN_TO_RENDER_TASK_STATUS: "MAIN_TO_RENDER_TASK_STATUS",
  MAIN_TO_RENDER_TASK_INFO: "MAIN_TO_RENDER_TASK_INFO",
} as const;
export type DownloadTaskEvent = (typeof DownloadTaskEvent)[keyof typeof DownloadTaskEvent];

/** A task as a whole. */
export const DownloadTaskState = {
  WAIT: "WAIT",
  RUNNING: "RUNNING",
  PAUSE: "PAUSE",
  STOP: "STOP",
  FINISHED: "FINISHED",
  ERROR: "ERROR",
  TIMEOUT: "TIMEOUT",
} as const;
export type DownloadTaskState = (typeof DownloadTaskState)[keyof typeof DownloadTaskState];

/** One file of a task. */
export const DownloadFileState = {
  WAIT: "WAIT",
  RUNNING: "RUNNING",
  PAUSE: "PAUSE",
  FINISHED: "FINISHED",
  STOP: "STOP",
  ERROR: "ERROR",
  NONE: "NONE",
  TIMEOUT: "TIMEOUT",
} as const;
export type DownloadFileState = (typeof DownloadFileState)[keyof typeof DownloadFileState];
