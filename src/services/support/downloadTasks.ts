import { mkdir } from "node:fs/promises";

import {
  DownloadFileState,
  type DownloadTask,
  DownloadTaskEvent,
  type DownloadTaskInfo,
  type DownloadTaskMessage,
  DownloadTaskState,
} from "#common/downloadTask.ts";
import type { Logger } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { type FileReport, type MainMessage, MainMessageType } from "#services/support/protocol.ts";
import { createThrottleBatch } from "#services/support/throttleBatch.ts";

/**
 * The download tasks of all pages: each asks for several files in one folder, the support process
 * fetches them, and the workbench hears how it goes. A task outlives its page, and one that the program's
 * end broke off goes on with the next start: whoever asks for it again follows it.
 */
export interface DownloadTasksOptions {
  /** To the support process; `done` hears whether it took the message. */
  send(message: MainMessage, done: (error: Error | null) => void): void;
  /** To the workbench. */
  tell(message: DownloadTaskMessage): void;
  /** Keeps what is not finished. */
  store: Stores["downloaderStore"];
  log: Logger;
}

const INFO_EVERY = 100;
const ASK_EVERY = 5000;

type TrackedFile = DownloadTaskInfo["fileInfo"];

const FINAL_STATES: readonly DownloadFileState[] = [
  DownloadFileState.FINISHED,
  DownloadFileState.ERROR,
  DownloadFileState.STOP,
];
const isFinal = ({ state }: TrackedFile) => FINAL_STATES.includes(state);

export class MainDownLoadTaskHandle {
  readonly #options: DownloadTasksOptions;
  readonly #tasks = new Map<string, MainDownLoadTaskItemHandle>();
  readonly #pages = new WeakSet<DesktopWindow>();
  /** Nobody serves downloads before the support process has started. */
  #isServed = false;
  readonly #tellInfo: ReturnType<typeof createThrottleBatch<DownloadTaskInfo>>;

  constructor(options: DownloadTasksOptions) {
    this.#options = options;
    this.#tellInfo = createThrottleBatch((payload) => {
      options.tell({ event: DownloadTaskEvent.MAIN_TO_RENDER_TASK_INFO, payload });
    }, INFO_EVERY);
  }

  /** A page's word. */
  hearPage(message: DownloadTaskMessage, page: DesktopWindow | undefined): void {
    if (page && !this.#pages.has(page)) {
      this.#pages.add(page);
      page.on("started-loading", () => {
        for (const task of this.#tasks.values()) task.isForgotten = true;
      });
    }
    const { event, payload } = message;
    this.#options.log.info("[MainDownLoadTaskHandle] emit ", event);
    if (event === DownloadTaskEvent.RENDER_TO_MAIN_ADD_TASK) {
      const task = asTask(payload);
      if (task) this.addTask(task, payload.config?.isSendSupportInfo === true);
    } else if (event === DownloadTaskEvent.RENDER_TO_MAIN_STOP_TASK)
      this.#tasks.get(payload.taskId)?.stop();
  }

  /** The support process takes orders now; what the last run has left goes on. */
  serve(): void {
    if (this.#isServed) return;
    this.#isServed = true;
    for (const task of Object.values(this.#unfinished)) this.addTask(task, false, true);
  }

  addTask(task: DownloadTask, isSendSupportInfo: boolean, isResumed = false): void {
    const { taskId, targetDir, files } = task;
    const running = this.#tasks.get(taskId);
    if (running?.isForgotten) {
      if (running.targetDir === targetDir) {
        running.adopt(isSendSupportInfo);
        return;
      }
      running.stop(); // the host has chosen another folder since
    }
    const refusal =
      (!this.#isServed && "[addDownLoadTask] supportServerProcess is null") ||
      (!targetDir && "[addDownLoadTask] targetDir is null") ||
      (this.#tasks.has(taskId) && `[addDownLoadTask] taskId(${taskId}) already exists`);
    if (refusal) {
      this.#options.log.info("[sendErrorMsgToRender]", refusal);
      // who asked hears of it; a task that runs under the same id is left alone
      this.#tellStatus(taskId, DownloadTaskState.ERROR, refusal);
      return;
    }
    const item = new MainDownLoadTaskItemHandle(
      { taskId, targetDir, files },
      {
        ...this.#options,
        tellInfo: this.#tellInfo,
        tellStatus: (state) => this.#tellStatus(taskId, state),
        forget: () => {
          this.#tasks.delete(taskId);
          const { [taskId]: _, ...others } = this.#unfinished;
          this.#unfinished = others;
        },
      },
      isSendSupportInfo,
      isResumed,
    );
    this.#tasks.set(taskId, item);
    this.#unfinished = { ...this.#unfinished, [taskId]: { taskId, targetDir, files } };
    void item.start();
  }

  hear(reports: readonly FileReport[]): void {
    for (const { taskId, id, state } of reports) this.#tasks.get(taskId)?.fileChanged(id, state);
  }

  /** The support process has died, and knows nothing of them when it is back. */
  stopAllTask(): void {
    this.#options.log.info("[download stopAllTask]");
    for (const task of this.#tasks.values()) task.stop();
  }

  #tellStatus(taskId: string, state: DownloadTaskState, text?: string): void {
    this.#options.tell({
      event: DownloadTaskEvent.MAIN_TO_RENDER_TASK_STATUS,
      payload: { taskId, state, ...(text && { ext: { text } }) },
    });
  }

  get #unfinished(): Readonly<Record<string, DownloadTask>> {
    return this.#options.store.get(StoreKey.UNFINISHED_DOWNLOAD_TASKS) ?? {};
  }

  set #unfinished(tasks: Readonly<Record<string, DownloadTask>>) {
    this.#options.store.set(StoreKey.UNFINISHED_DOWNLOAD_TASKS, tasks);
  }
}

interface TaskSurroundings extends DownloadTasksOptions {
  tellInfo: ReturnType<typeof createThrottleBatch<DownloadTaskInfo>>;
  tellStatus(state: DownloadTaskState): void;
  /** It has ended, whichever way. */
  forget(): void;
}

class MainDownLoadTaskItemHandle {
  /** The page that asked for it has gone, or the whole run. */
  isForgotten: boolean;
  readonly #task: DownloadTask;
  readonly #around: TaskSurroundings;
  readonly #files: TrackedFile[];
  #isSendSupportInfo: boolean;
  #heartbeat: NodeJS.Timeout | undefined;
  #hasEnded = false;

  constructor(
    task: DownloadTask,
    around: TaskSurroundings,
    isSendSupportInfo: boolean,
    isResumed: boolean,
  ) {
    this.#task = task;
    this.#around = around;
    this.#files = task.files.map((file) => ({ ...file, state: DownloadFileState.WAIT }));
    this.#isSendSupportInfo = isSendSupportInfo;
    this.isForgotten = isResumed;
  }

  get targetDir(): string {
    return this.#task.targetDir;
  }

  async start(): Promise<void> {
    const { taskId, targetDir } = this.#task;
    const { log, tellStatus } = this.#around;
    tellStatus(DownloadTaskState.RUNNING);
    try {
      await mkdir(targetDir, { recursive: true });
    } catch (error) {
      log.info("[MainDownLoadTaskItemHandle start fail] dir create fail", error);
      this.#end(DownloadTaskState.ERROR);
      return;
    }
    if (this.#hasEnded) return; // stopped meanwhile
    this.#order(MainMessageType.EVENT_START_DOWNLOAD_FILE, this.#files);
    this.#heartbeat = setInterval(() => {
      const running = this.#files.filter(({ state }) => state === DownloadFileState.RUNNING);
      const data = { taskId, fileIdList: running.map(({ id }) => id) };
      this.#around.send({ type: MainMessageType.HEART_DOWNLOAD_FILES_STATE, data }, (error) => {
        if (error) log.info("[MainDownLoadTaskItemHandle sendmsg fail] heartbeatHandle", error);
      });
    }, ASK_EVERY).unref();
  }

  /** A page follows it again. */
  adopt(isSendSupportInfo: boolean): void {
    this.isForgotten = false;
    this.#isSendSupportInfo = isSendSupportInfo;
    this.#around.tellStatus(DownloadTaskState.RUNNING);
    if (!isSendSupportInfo) return;
    for (const file of this.#files) if (isFinal(file)) this.#tellFile(file);
  }

  stop(): void {
    this.#end(DownloadTaskState.STOP);
    this.#order(MainMessageType.EVENT_STOP_DOWNLOAD_FILE, this.#files);
  }

  fileChanged(id: string, reported: DownloadFileState): void {
    const file = this.#files.find((each) => each.id === id);
    // a task that is stopped has ended: this tells of an earlier one under the same name
    if (reported === DownloadFileState.STOP) return;
    if (!file || isFinal(file) || file.state === reported) return;
    // the support process lost it
    file.state = reported === DownloadFileState.NONE ? DownloadFileState.ERROR : reported;
    if (this.#isSendSupportInfo) this.#tellFile(file);
    if (this.#files.every(isFinal)) this.#finish();
  }

  #tellFile(file: TrackedFile): void {
    this.#around.tellInfo({ taskId: this.#task.taskId, fileInfo: { ...file } });
  }

  /** Also when files are missing: the page reads what became of each. */
  #finish(): void {
    const { taskId } = this.#task;
    const { log, tell } = this.#around;
    this.#end(DownloadTaskState.FINISHED);
    const idsOf = (wanted: DownloadFileState) =>
      this.#files.filter(({ state }) => state === wanted).map(({ id }) => id);
    const payload = {
      taskId,
      finishTask: idsOf(DownloadFileState.FINISHED),
      errorTask: idsOf(DownloadFileState.ERROR),
      stopTask: idsOf(DownloadFileState.STOP),
    };
    log.info("[endDownLoadTask]", payload);
    this.#around.tellInfo.flush(); // the page forgets the task with its end
    tell({ event: DownloadTaskEvent.MAIN_TO_RENDER_TASK_END, payload });
  }

  #end(state: DownloadTaskState): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    clearInterval(this.#heartbeat);
    this.#around.log.info("[deleteTaskById]", this.#task.taskId, state);
    this.#around.forget();
    this.#around.tellStatus(state);
  }

  #order(
    type:
      | typeof MainMessageType.EVENT_START_DOWNLOAD_FILE
      | typeof MainMessageType.EVENT_STOP_DOWNLOAD_FILE,
    files: readonly TrackedFile[],
  ): void {
    const { taskId, targetDir } = this.#task;
    const fileInfo = files.map(({ id, cdn }) => ({ id, url: cdn, targetPath: targetDir }));
    this.#around.send({ type, data: { taskId, fileInfo } }, (error) => {
      if (!error) return;
      this.#around.log.info("[MainDownLoadTaskItemHandle sendmsg fail]", error);
      this.#end(DownloadTaskState.ERROR);
    });
  }
}

/** What a page sent, when it is a task at all. */
function asTask(payload: unknown): DownloadTask | undefined {
  const { taskId, targetDir, files } = Object(payload) as Partial<DownloadTask>;
  if (typeof taskId !== "string" || !Array.isArray(files)) return undefined;
  const named = (files as Partial<DownloadTask["files"][number]>[]).flatMap((file) =>
    typeof file.cdn === "string" ? [{ ...file, cdn: file.cdn, id: String(file.id) }] : [],
  );
  return named.length > 0
    ? { taskId, targetDir: typeof targetDir === "string" ? targetDir : "", files: named }
    : undefined;
}
