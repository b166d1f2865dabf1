import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import type { Colours } from "#platform/media/engine/pixels/frames.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import type { Change, Numbered } from "#platform/media/programme/copy.ts";
import type { Settings, Uuid } from "#platform/media/programme/programme.ts";
import type { Report } from "#platform/media/programme/running.ts";
import type {
  EngineStart,
  Levels,
  MediaAction,
  MediaEvent,
  PictureFigures,
  PictureRequest,
} from "#platform/media/protocol.ts";

/** From the engine's main thread, which has the devices, to the worker, which must never stop. */
export type ToWorker =
  /** With the broker's port. */
  | ({ tell: "start"; left: Readonly<Record<Uuid, LeftOff>> } & Pick<
      EngineStart,
      "programme" | "number" | "socket" | "isTaken" | "limits"
    >)
  | { tell: "encode"; on: boolean }
  | { tell: "limit"; stream: number; bitrate?: number; key: boolean }
  | { tell: "change"; change: Change }
  /** After a change that has never come. `set`: the sources whose settings are others now. */
  | { tell: "whole"; whole: Numbered; set: ReadonlySet<Uuid> }
  /** The stream is transferred. */
  | { tell: "feed"; id: string; frames: ReadableStream<VideoFrame>; colours: Colours }
  | { tell: "feedEnded"; id: string }
  | { tell: "feedOf"; feedOf: Readonly<Record<Uuid, string>> }
  /** The host's own picture for his guests; the stream is transferred, none ends it. */
  | { tell: "ownPicture"; to: WritableStream<VideoFrame> | undefined }
  /** Whom the viewers see beside him, by their feeds. */
  | { tell: "guests"; feeds: readonly string[] }
  /** The mix, each time that it begins to run; the stream is transferred. */
  | { tell: "sound"; sound: ReadableStream<AudioData> }
  | { tell: "levels"; levels: Levels }
  | { tell: "media"; source: Uuid; action: MediaAction; time?: number }
  | { tell: "picture"; number: number; request: PictureRequest }
  | { tell: "look"; number: number; sources: readonly Uuid[]; time: number }
  /** Answered by "screen". */
  | { tell: "findScreen"; source: Uuid };

export type FromWorker =
  | { tell: "ready" }
  | { tell: "event"; event: MediaEvent }
  | { tell: "report"; report: Report }
  /** Of the programme, by the worker itself: it holds in its copy already. */
  | { tell: "change"; command: Command; writer: string }
  /** The first picture of a feed. */
  | { tell: "feedSeen"; id: string; width: number; height: number }
  | { tell: "figures"; figures: PictureFigures }
  /** Whether a page shows levels. */
  | { tell: "metered"; on: boolean }
  | { tell: "screen"; source: Uuid; settings: Settings }
  /** Starts a finder of faces for the port that comes with it, or ends it. */
  | { tell: "finder"; name: string; on: boolean }
  | { tell: "answer"; number: number; answer?: unknown; error?: string };
