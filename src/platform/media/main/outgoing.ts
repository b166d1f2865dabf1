import { EventEmitter } from "node:events";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StreamingState } from "#common/streamState.ts";
import { describeFailure } from "#platform/media/main/failure.ts";
import type { LineWish } from "#platform/media/main/lineRate.ts";
import { OnAir } from "#platform/media/main/onAir.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import { PacketFeed } from "#platform/media/main/packetFeed.ts";
import { Push, type PushOptions } from "#platform/media/main/push.ts";
import type { PushReport } from "#platform/media/main/pushStates.ts";
import { Recorder } from "#platform/media/main/recorder.ts";
import type { Session } from "#platform/media/main/session.ts";
import { type Packet, PacketKind } from "#platform/media/programme/packet.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { EngineStart } from "#platform/media/protocol.ts";
import { markedName } from "#platform/system/processMark.ts";
import { stayAwake } from "#platform/system/stayAwake.ts";

export interface OutgoingOptions {
  readonly session: Session;
  /** Of the program's processes. */
  readonly mark: string;
  readonly recordingsFolder: string;
  /** Where lives are pushed when a caller names no address. */
  readonly ingestAddress: string;
  readonly log: (text: string) => void;
  /** A recording has ended because the disk takes no more. */
  readonly onDiskFull: () => void;
  /** How the host's stream stands has changed, for who has no page. */
  readonly onPush: (state: StreamingState) => void;
  /** The host has left the air. */
  readonly onLeave: () => void;
}

/** Encoded pictures with the programme's sound, on their way to viewers. */
class Stream {
  readonly feed = new PacketFeed();
  readonly push: Push;
  /** The most bits a second that its line carries; absent: all. */
  limit: number | undefined;

  constructor(name: string) {
    this.push = new Push(this.feed, name);
  }
}

/** All that leaves the machine, or is written to its disk, of what the engine has encoded. */
export class Outgoing extends EventEmitter<{
  /** Whether anything takes packets has changed. */
  taken: [on: boolean];
  /** What the line of a stream can carry has changed. */
  rate: [stream: number, wish: LineWish];
}> {
  readonly #options: OutgoingOptions;
  readonly #programme: Stream;
  /** Without overlays. */
  readonly #pure: Stream;
  /** In the order of their numbers in packets. */
  readonly #streams: readonly Stream[];
  readonly #recorder: Recorder;
  readonly #onAir: OnAir;
  #isTaken = false;
  #letSleep: (() => void) | undefined;

  constructor(options: OutgoingOptions) {
    super();
    this.#options = options;
    const { session, mark, recordingsFolder, log, onDiskFull, onPush, onLeave } = options;
    this.#programme = new Stream(markedName("push", mark));
    this.#pure = new Stream(markedName("pure-push", mark));
    this.#streams = [this.#programme, this.#pure];
    const { feed } = this.#programme;
    this.#recorder = new Recorder(feed, markedName("recording", mark), recordingsFolder);

    this.#onAir = new OnAir({
      push: this.push,
      usual: () => ({ address: this.#address, ...this.#rates }),
      log,
      onChange(record) {
        const isNews = record.push !== session.running.push;
        session.report(record);
        if (isNews) onPush(record.push);
      },
      onLeave,
    });
    this.push.on("lost", ({ text }) => log(`the push's connection has ended: ${text}`));
    this.push.on("told", (report) => {
      this.#onAir.take(report);
      this.#tell(report);
    });
    this.#pure.push.on("told", (report) => {
      if (!this.#pure.push.isWanted) this.#pure.feed.clear();
      const state = pureStates[report.state];
      if (state !== undefined) this.#tell({ ...report, state });
    });
    this.#recorder.on("told", (report) => {
      session.report({ recording: report.state });
      this.#tell(report);
      if (report.failure?.final) onDiskFull();
    });
    for (const [number, stream] of this.#streams.entries())
      stream.push.on("rate", (wish) => {
        stream.limit = wish.bitrate;
        this.emit("rate", number, wish);
      });
    for (const output of this.#outputs) output.on("told", () => this.#noteTakers());
  }

  /** Of what goes on beside the host's stream. */
  readonly answers: Answers<
    "startPure" | "stopPure" | "recorder" | "setRecorder" | "startRecording" | "stopRecording"
  > = {
    // what an address carries for its server stays at its end
    startPure: ({ address = this.#address.replace(/(?=\?|$)/, "-pure") }) =>
      this.#pure.push.start({ address, delay: 0, ...this.#rates }),
    stopPure: () => this.#pure.push.stop(),
    recorder: () => this.#recorder.info,
    setRecorder: (change) => this.#recorder.set(change),
    startRecording: () => this.#recorder.start(this.#rates.audioBitrate),
    stopRecording: () => this.#recorder.stop(),
  };

  get onAir(): OnAir {
    return this.#onAir;
  }

  /** The programme's own. */
  get push(): Push {
    return this.#programme.push;
  }

  /** Something is sent or recorded, or will be as soon as packets come. */
  get isTaken(): boolean {
    const isWanted = this.#streams.some(({ push }) => push.isWanted);
    return isWanted || this.#recorder.isActive;
  }

  get limits(): EngineStart["limits"] {
    return this.#streams.map(({ limit }) => limit);
  }

  take(packet: Packet): void {
    this.#streams[packet.stream]?.feed.take(packet);
    // the sound is mixed once, for all streams
    if (packet.kind !== PacketKind.SOUND) return;
    for (const [number, { push, feed }] of this.#streams.entries())
      if (number !== packet.stream && push.isWanted) feed.take(packet);
  }

  /** Completes when all has been sent and written. */
  async close(): Promise<void> {
    if (this.push.isActive) this.#onAir.leave();
    await Promise.all(this.#outputs.map(ended));
  }

  get #outputs(): readonly (Push | Recorder)[] {
    return [...this.#streams.map(({ push }) => push), this.#recorder];
  }

  get #address(): string {
    return this.push.address ?? this.#options.ingestAddress;
  }

  get #rates(): Pick<PushOptions, "pictureBitrate" | "audioBitrate"> {
    const format = () => streamFormat(this.#options.session.programme.stream);
    return { pictureBitrate: () => format().bitrate, audioBitrate: format().audioBitrate };
  }

  #tell({ state, failure }: PushReport): void {
    const { session, log } = this.#options;
    const extInfo = failure && { extInfo: describeFailure(failure) };
    log(`stream state ${state}${failure ? `: ${failure.text}` : ""}`);
    session.tell({ type: NativeCallbackType.STREAM_STATE, owner: "", info: { state, ...extInfo } });
  }

  #noteTakers(): void {
    const { isTaken } = this;
    if (isTaken === this.#isTaken) return;
    this.#isTaken = isTaken;
    this.#letSleep?.();
    const name = markedName("awake", this.#options.mark);
    this.#letSleep = isTaken ? stayAwake("直播或录制中", name) : undefined;
    if (isTaken) for (const { feed } of this.#streams) feed.clear();
    this.emit("taken", isTaken);
  }
}

const pureStates: Partial<Record<StreamingState, StreamingState>> = {
  [StreamingState.STREAMING_STARTED]: StreamingState.STREAMING_PURE_STARTED,
  [StreamingState.STREAMING_STOPPED]: StreamingState.STREAMING_PURE_STOPED,
  [StreamingState.STREAMING_STARTED_FAILED]: StreamingState.STREAMING_PURE_ERROR,
  [StreamingState.RTMP_URL_ERROR]: StreamingState.STREAMING_PURE_ERROR,
};

/** Stops it and waits until its process has written everything. */
async function ended(output: Push | Recorder): Promise<void> {
  if (!output.isActive) return;
  const done = new Promise<void>((resolve) => {
    output.on("told", () => {
      if (!output.isActive) resolve();
    });
  });
  output.stop();
  await done;
}
