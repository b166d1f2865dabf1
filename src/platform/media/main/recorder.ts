import { EventEmitter } from "node:events";
import { access, mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import dayjs from "dayjs";

import { RtcErrorCode } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import type { Failure } from "#platform/media/main/failure.ts";
import { Output } from "#platform/media/main/output.ts";
import type { PacketFeed } from "#platform/media/main/packetFeed.ts";
import type { PushReport } from "#platform/media/main/pushStates.ts";
import type { RecorderInfo } from "#platform/media/protocol.ts";

/**
 * Each format is written so that what is on the disk can be played at any moment, also when the
 * machine stops in the middle.
 */
const inPieces = ["-movflags", "frag_keyframe+empty_moov+default_base_moof"];
const formats: Readonly<Record<string, readonly string[]>> = {
  flv: ["-f", "flv"],
  mp4: [...inPieces, "-f", "mp4"],
  mov: [...inPieces, "-f", "mov"],
  mkv: ["-f", "matroska"],
};

/** A disk may be busy for long, and catches up. */
const PATIENCE = { waiting: 15_000, silence: 30_000 };
/** A folder on a share that was lost may never answer. */
const FOLDER_PATIENCE = 5000;

/** Records the programme into files of the chosen folder. */
export class Recorder extends EventEmitter<{ told: [report: PushReport] }> {
  readonly #feed: PacketFeed;
  readonly #name: string;
  #info: RecorderInfo;
  #output: Output | undefined;
  #audioBitrate = 128_000;
  /** Counts the files. */
  #turn = 0;

  constructor(feed: PacketFeed, name: string, folder: string) {
    super();
    this.#feed = feed;
    this.#name = name;
    this.#info = {
      FilePath: folder,
      RecFormat: "mp4",
      SupportRecFormatList: Object.keys(formats),
      RecordStatus: StreamingState.RECORDING_STOPPED,
    };
    // another size of picture needs another file
    feed.on("format", () => {
      const isEnding = this.#info.RecordStatus === StreamingState.RECORDING_STOPPING;
      if (!this.#output?.hasBegun || isEnding) return;
      this.#output.finish(PATIENCE.silence);
      void this.#record();
    });
  }

  get info(): RecorderInfo {
    return this.#info;
  }

  get isActive(): boolean {
    const { RECORDING_STARTING, RECORDING_STARTED, RECORDING_STOPPING } = StreamingState;
    const active: number[] = [RECORDING_STARTING, RECORDING_STARTED, RECORDING_STOPPING];
    return active.includes(this.#info.RecordStatus);
  }

  /** Takes effect with the next file. */
  set({ FilePath, RecFormat }: Partial<RecorderInfo>): void {
    this.#info = {
      ...this.#info,
      FilePath: FilePath || this.#info.FilePath,
      RecFormat: RecFormat && RecFormat in formats ? RecFormat : this.#info.RecFormat,
    };
  }

  start(audioBitrate: number): void {
    if (this.isActive) return;
    this.#audioBitrate = audioBitrate;
    this.#tell({ state: StreamingState.RECORDING_STARTING });
    void this.#record();
  }

  stop(): void {
    if (!this.isActive) return;
    this.#tell({ state: StreamingState.RECORDING_STOPPING });
    if (this.#output) this.#output.finish(PATIENCE.silence);
    else this.#tell({ state: StreamingState.RECORDING_STOPPED }); // no file has been begun
  }

  /** Begins a file. Main does not wait for the disk: a live may depend on it. */
  async #record(): Promise<void> {
    this.#output = undefined;
    const turn = ++this.#turn;
    const { FilePath, RecFormat } = this.#info;
    const isOver = () => turn !== this.#turn || !this.isActive;
    try {
      await Promise.race([makeFolder(FilePath), noAnswerFrom(FilePath)]);
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error);
      if (!isOver()) this.#failed({ code: RtcErrorCode.ERROR_PARAMS_ERROR, text, final: true });
      return;
    }
    if (isOver()) return;
    const output = new Output({
      feed: this.#feed,
      target: `file:${join(FilePath, `${dayjs().format("YYYY-MM-DD HH-mm-ss.SSS")}.${RecFormat}`)}`,
      format: ["-n", "-flush_packets", "1", ...(formats[RecFormat] ?? [])],
      audioBitrate: this.#audioBitrate,
      name: this.#name,
      patience: PATIENCE,
    });
    this.#output = output;
    output.on("live", () => {
      if (this.#info.RecordStatus === StreamingState.RECORDING_STARTING)
        this.#tell({ state: StreamingState.RECORDING_STARTED });
    });
    output.on("ended", (failure) => {
      if (this.#output !== output) return;
      const wasAsked = this.#info.RecordStatus === StreamingState.RECORDING_STOPPING;
      if (failure && !wasAsked && output.isLive && !failure.final) {
        void this.#record(); // the process died, not the disk: the recording goes on in another file
        return;
      }
      if (failure) this.#failed(failure);
      else {
        this.#output = undefined;
        this.#tell({ state: StreamingState.RECORDING_STOPPED });
      }
    });
  }

  #failed(failure: Failure): void {
    this.#output = undefined;
    const { RECORDING_STARTING, RECORDING_STARTED_FAILED, RECORDING_STOPPED_FAILED } =
      StreamingState;
    const state =
      this.#info.RecordStatus === RECORDING_STARTING
        ? RECORDING_STARTED_FAILED
        : RECORDING_STOPPED_FAILED;
    this.#tell({ state, failure });
  }

  #tell(report: PushReport): void {
    this.#info = { ...this.#info, RecordStatus: report.state };
    this.emit("told", report);
  }
}

/**
 * Node's `recursive` never ends where a file system takes no new folder, such as a lost share: it is
 * used only to tell a folder that is there from a file.
 */
async function makeFolder(path: string): Promise<void> {
  const parent = dirname(path);
  if (!(await isThere(parent))) await makeFolder(parent);
  await mkdir(path, { recursive: await isThere(path) });
}

const isThere = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

async function noAnswerFrom(folder: string): Promise<never> {
  await sleep(FOLDER_PATIENCE, undefined, { ref: false });
  throw new Error(`${folder} does not answer`);
}
