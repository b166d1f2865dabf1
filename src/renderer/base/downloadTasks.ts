import {
  type DownloadTask,
  type DownloadTaskEnd,
  DownloadTaskEvent,
  type DownloadTaskInfo,
  type DownloadTaskMessage,
  type DownloadTaskState,
} from "#common/downloadTask.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/**
 * Several remote files into one local folder. The download goes on when this page is gone; asked for again
 * under the same id it is followed again.
 */
export interface DownloadEvents {
  /** The last word: what became of each file. */
  successCb?(end: DownloadTaskEnd): void;
  stateChange?(state: DownloadTaskState): void;
  supportFileStateChange?(file: DownloadTaskInfo["fileInfo"]): void;
}

/** The workbench's download tasks: main tells no other window of them. */
class RenderDownLoadTaskHandle {
  readonly #tasks = new Map<string, DownloadEvents>();

  constructor() {
    hearMain(IpcChannel.EVENT_DOWNLOAD_TASK, (message) => this.#hear(message));
  }

  /** False when there is nothing to fetch. */
  startTask(task: DownloadTask, events: DownloadEvents): boolean {
    if (task.files.length === 0) {
      rendererLogger.info("[RenderDownLoadTaskHandle error] files is null");
      return false;
    }
    this.#tasks.set(task.taskId, events);
    const config = { isSendSupportInfo: events.supportFileStateChange !== undefined };
    this.#tell({
      event: DownloadTaskEvent.RENDER_TO_MAIN_ADD_TASK,
      payload: { ...task, config },
    });
    return true;
  }

  stopTask(taskId: string): void {
    const isKnown = this.#tasks.has(taskId);
    rendererLogger.info("[RenderDownLoadTaskHandle stopTask]", taskId, isKnown);
    if (isKnown)
      this.#tell({ event: DownloadTaskEvent.RENDER_TO_MAIN_STOP_TASK, payload: { taskId } });
  }

  #tell(message: DownloadTaskMessage): void {
    tellMain(IpcChannel.EVENT_DOWNLOAD_TASK, message);
  }

  #hear(message: DownloadTaskMessage): void {
    if (message.event === DownloadTaskEvent.MAIN_TO_RENDER_TASK_INFO)
      for (const { taskId, fileInfo } of message.payload)
        this.#tasks.get(taskId)?.supportFileStateChange?.(fileInfo);
    else if (message.event === DownloadTaskEvent.MAIN_TO_RENDER_TASK_STATUS)
      this.#tasks.get(message.payload.taskId)?.stateChange?.(message.payload.state);
    else if (message.event === DownloadTaskEvent.MAIN_TO_RENDER_TASK_END) {
      const events = this.#tasks.get(message.payload.taskId);
      this.#tasks.delete(message.payload.taskId);
      events?.successCb?.(message.payload);
    }
  }
}

export const downloadTasks = new RenderDownLoadTaskHandle();
