/** Downloads of several files into one folder, as pages and the main process speak of them. */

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
  /** Nobody is downloading it. */
  NONE: "NONE",
  TIMEOUT: "TIMEOUT",
} as const;
export type DownloadFileState = (typeof DownloadFileState)[keyof typeof DownloadFileState];

/** A file as a page asks for it; whatever else the page adds comes back with it. */
export interface DownloadFile {
  /** Unique within its task. */
  id: string;
  cdn: string;
  [more: string]: unknown;
}

export interface DownloadTask {
  taskId: string;
  /** All files lie directly in it. */
  targetDir: string;
  files: readonly DownloadFile[];
}

/** What became of each file, by their ids. */
export interface DownloadTaskEnd {
  taskId: string;
  finishTask: readonly string[];
  errorTask: readonly string[];
  stopTask: readonly string[];
}

export interface DownloadTaskStatus {
  taskId: string;
  state: DownloadTaskState;
  ext?: { text: string };
}

/** A file's new state. */
export interface DownloadTaskInfo {
  taskId: string;
  fileInfo: DownloadFile & { state: DownloadFileState };
}

/** Every message of both directions, on `EVENT_DOWNLOAD_TASK`. */
export type DownloadTaskMessage =
  | {
      event: typeof DownloadTaskEvent.RENDER_TO_MAIN_ADD_TASK;
      payload: DownloadTask & { config?: { isSendSupportInfo?: boolean } };
    }
  | { event: typeof DownloadTaskEvent.RENDER_TO_MAIN_STOP_TASK; payload: { taskId: string } }
  | { event: typeof DownloadTaskEvent.MAIN_TO_RENDER_TASK_END; payload: DownloadTaskEnd }
  | { event: typeof DownloadTaskEvent.MAIN_TO_RENDER_TASK_STATUS; payload: DownloadTaskStatus }
  | {
      event: typeof DownloadTaskEvent.MAIN_TO_RENDER_TASK_INFO;
      payload: readonly DownloadTaskInfo[];
    };

/**
 * Under which name a file lies in its task's folder: the text after the address's last slash. Nothing
 * for an address that names no file.
 */
export function downloadedName(address: string): string | undefined {
  const [path = ""] = address.split(/[?#]/);
  const name = path.slice(path.lastIndexOf("/") + 1);
  return !path.includes("/") || ["", ".", ".."].includes(name) ? undefined : name;
}
