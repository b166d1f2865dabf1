import { makeAutoObservable, runInAction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { StreamingState } from "#common/streamState.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import type { RecorderInfo } from "#platform/media/protocol.ts";
import { askMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { recorder } from "#windows/recorder.ts";

export const workbench = workbenchOf(recorder);

const { RECORDING_STARTING, RECORDING_STARTED, RECORDING_STARTED_FAILED } = StreamingState;
const { RECORDING_STOPPING, RECORDING_STOPPED, RECORDING_STOPPED_FAILED } = StreamingState;

const TAG = "[LiveRecord]";
const DEFAULT_FORMATS = ["flv", "mp4", "mov", "mkv"];
const DEFAULT_LIMIT = 10;
const ANSWERS_IN = 5000;
/** Of the notice that the window cannot close yet. */
export const STAY = { key: "recording" };

/** Outlives the page, as the recording does. */
const SINCE = "recordingSince";

/** Mirrors the engine's recorder, which belongs to the workbench, and ends what takes too long. */
export class RecorderStore {
  info: Partial<RecorderInfo> = {};
  status: StreamingState = RECORDING_STOPPED;
  /** Of this recording; one that ran before the window came counts from then. */
  startingTime = Number(sessionStorage.getItem(SINCE));
  /** For how long it has run, in milliseconds. */
  elapsed = 0;
  /** The engine has been asked for something and has not answered. */
  loading = false;
  /** What the last recording has come to. */
  file: "none" | "growing" | "whole" = "none";
  /** Minutes. */
  limit = DEFAULT_LIMIT;
  #ticker: ReturnType<typeof setInterval> | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isChanging(): boolean {
    return this.status === RECORDING_STARTING || this.status === RECORDING_STOPPING;
  }
  get isBusy(): boolean {
    return this.isChanging || this.status === RECORDING_STARTED;
  }
  get formats(): readonly string[] {
    return this.info.SupportRecFormatList ?? DEFAULT_FORMATS;
  }

  mount(info: RecorderInfo | undefined): void {
    this.info = info ?? {};
    // a page that has come back was opened with what was chosen then
    workbench.ask("GET_RECORDER_INFO").then(
      (now) => runInAction(() => (this.info = now ?? this.info)),
      (error: unknown) => rendererLogger.error(`${TAG}syncRecordStatus error: `, error),
    );
    void this.#readLimit();
  }

  async #readLimit(): Promise<void> {
    try {
      const { live_record_time: minutes } = await liveConfigApi.fetchStreamSdkConfig();
      if (typeof minutes === "number" && minutes !== 0)
        runInAction(() => {
          this.limit = minutes;
        });
    } catch (error) {
      rendererLogger.info(`${TAG}no limit`, error);
    }
  }

  takeStatus(status: StreamingState): void {
    if (status === this.status) return;
    this.loading = false;
    clearTimeout(this.#patience);
    this.status = status;
    rendererLogger.info(`${TAG}record status`, status);
    clearInterval(this.#ticker);
    if (!this.isBusy) {
      toast.close(STAY.key);
      this.#setStart(0);
    }
    if (status === RECORDING_STOPPED && this.file === "growing") this.file = "whole";
    if (status === RECORDING_STARTED) {
      this.file = "growing";
      if (!this.startingTime) this.#setStart(steadyNow());
      this.#ticker = setInterval(this.#tick, 1000);
      this.#tick();
    }
    if (status === RECORDING_STARTED_FAILED) toast.error("录制失败，请检查录制地址和磁盘空间");
    if (status === RECORDING_STOPPED_FAILED)
      toast.error("录制已中断，请检查磁盘空间，已录制的内容保留在录制地址中");
  }

  readonly #tick = (): void => {
    runInAction(() => {
      this.elapsed = Math.max(0, steadyNow() - this.startingTime);
    });
    if (this.elapsed > (60 * this.limit + 1) * 1000) this.stop();
  };

  change(change: Partial<RecorderInfo>): void {
    this.info = { ...this.info, ...change };
    workbench.say(IpcChannel.EVENT_LIVE_RECORDER_INFO, this.info as RecorderInfo);
  }

  async chooseFolder(): Promise<void> {
    const chosen = await askMain(IpcChannel.SELECT_LOCAL_DIRECTORY);
    if (chosen?.[0]) this.change({ FilePath: chosen[0] });
  }

  openFolder(): void {
    const { FilePath: path } = this.info;
    if (path) tellMain(IpcChannel.SHOW_ITEM_IN_FOLDER, { path });
  }

  toggle(): void {
    rendererLogger.info(`${TAG}toggleRecording`, this.isBusy);
    if (this.isBusy) this.stop();
    else this.start();
  }

  #setStart(time: number): void {
    this.startingTime = time;
    sessionStorage.setItem(SINCE, String(time));
  }

  start(): void {
    workbench.say(IpcChannel.EVENT_LIVE_RECORDER_TOGGLE, { recording: true });
    this.#setStart(steadyNow());
    this.#awaitStatus(this.stop);
  }

  stop(): void {
    rendererLogger.info(`${TAG}stopRecording`);
    workbench.say(IpcChannel.EVENT_LIVE_RECORDER_TOGGLE, { recording: false });
    clearInterval(this.#ticker);
    this.#awaitStatus();
  }

  #awaitStatus(otherwise?: () => void): void {
    this.loading = true;
    clearTimeout(this.#patience);
    this.#patience = setTimeout(() => {
      runInAction(() => {
        this.loading = false;
      });
      otherwise?.();
    }, ANSWERS_IN);
  }
}
