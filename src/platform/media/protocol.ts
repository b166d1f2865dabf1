import type { DetectRequest } from "#common/diagnosis.ts";
import type { DetectedException } from "#common/exceptions.ts";
import type {
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
  CallRecord,
  RelayAccess,
} from "#common/linkmic.ts";
import type { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { StopStreamReason } from "#common/stream.ts";
import type { SystemSetting } from "#common/systemSetting.ts";
import type { CallNotes, CallRoom } from "#platform/media/programme/call.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import type { Change, Numbered } from "#platform/media/programme/copy.ts";
import type { FilmFigures } from "#platform/media/programme/films.ts";
import type { Look } from "#platform/media/programme/look.ts";
import type { Programme, Uuid } from "#platform/media/programme/programme.ts";
import type { Device, GiftPlace, Report, Running } from "#platform/media/programme/running.ts";

/**
 * How page, main process and engine talk. Main holds the programme; the workbench's page and the
 * engine hold copies.
 *
 * A page joins once (`operation` "join") and has everything. From then on it applies its own commands
 * to its copy at once and posts them; main puts everybody's in order and tells all of each, also who has
 * made it (programme/copy.ts). What the engine notices comes back as reports and events.
 */
export const MediaChannel = {
  /** Page or engine to main: `Command[]`, and the copy in which they hold already. */
  COMMANDS: "media:commands",
  /** Main to pages and engine: a `Change`. */
  CHANGE: "media:change",
  /** Engine's call when a change has never reached it: the `Numbered` programme. A page joins again. */
  WHOLE: "media:whole",
  /** Engine to main, main to pages: a `Report`. */
  REPORT: "media:report",
  /** Engine to main, main to pages: a `MediaEvent`. */
  EVENT: "media:event",
  /** A page's post, call or callSync to main: the operation's name, then its arguments. */
  OPERATION: "media:operation",
  /** The engine's first call when it has loaded, with its `clockShift`; the answer is an `EngineStart`. */
  ENGINE_HELLO: "media:engine-hello",
  /** The engine can take pages' ports. */
  ENGINE_READY: "media:engine-ready",
  /** Engine to main, once a second: `EngineFigures`. */
  FIGURES: "media:figures",
  /** Main to pages: the engine's process ended because a caller wanted it, and a new one runs. */
  ENGINE_REPLACED: "media:engine-replaced",
  /** Main to engine: a number, then an `EngineRequest`; also sent by pages, through main. */
  REQUEST: "media:request",
  /** Engine to main: the number, then the answer, or an error's text as a third argument. */
  ANSWER: "media:answer",
  /**
   * Engine's call: where it has the pictures of a screen, or of a `window`, as an FLV stream. The query names
   * its `id`, `fps` and whether the `pointer` is to be seen. With the query "sound" it is a socket that tells what
   * other programs play: each message is a stream's number in four bytes and its next samples, 32-bit floats of
   * two channels in turn.
   */
  CAPTURE_ADDRESS: "media:capture-address",
  /**
   * Engine's call for a local film of which it cannot play everything, with the `FoundParts`. The answer is the
   * path of one that plays, once that is made.
   */
  PLAYABLE_FILM: "media:playable-film",
  /** Main to engine: the `EngineRoom`, or nothing when the host is in none. */
  ROOM: "media:room",
  /** Between main and engine: another host, then what his engine and this one say to each other. */
  ROOM_WORDS: "media:room-words",
} as const;

/** What the host can choose in his desktop's own window. */
export type ChoiceKind = "screen" | "window";

/** Why main sends no pictures of a screen or window, as its answer's status. */
export const CaptureStatus = {
  /** The page has them from the desktop itself, which asks the host for a window. */
  ASK_DESKTOP: 204,
  /** The host has not chosen it, or has stopped it; he is not asked again before he wishes. */
  REFUSED: 403,
  /** It is closed or pulled out. */
  GONE: 404,
  /** This desktop has no way. */
  IMPOSSIBLE: 501,
} as const;

/** Samples a second of what the desktop plays, as main sends it. */
export const DESKTOP_SOUND_RATE = 48_000;

/** The setting of a source that shows another host: whose picture. */
export const GUEST_SETTING = "guest_user";

/** What each one-way message carries. */
export interface MediaMessages {
  [MediaChannel.COMMANDS]: [commands: readonly Command[], writer?: string];
  [MediaChannel.CHANGE]: [change: Change];
  [MediaChannel.REPORT]: [report: Report];
  [MediaChannel.EVENT]: [event: MediaEvent];
  [MediaChannel.ENGINE_READY]: [];
  [MediaChannel.FIGURES]: [figures: EngineFigures];
  [MediaChannel.ENGINE_REPLACED]: [];
  [MediaChannel.REQUEST]: [number: number, request: EngineRequest];
  [MediaChannel.ANSWER]: [number: number, answer: unknown, error?: string];
}

/** What the engine could read of a film. */
export interface FoundParts {
  readonly picture: boolean;
  readonly sound: boolean;
}

export interface Snapshot {
  readonly programme: Programme;
  readonly running: Running;
}

export interface Joined extends Snapshot, Numbered {
  /** The window whose page has joined. */
  readonly window: number;
}

export interface EngineStart extends Snapshot, Numbered {
  /** The number that `Running.engine` gets for this engine. */
  readonly engine: number;
  /** Where packets go (packet.ts), secret included. */
  readonly socket: string;
  /** Whether anything takes them: nothing is encoded for nobody. */
  readonly isTaken: boolean;
  readonly room?: EngineRoom | undefined;
  /** The most bits a second that each stream's line carries; absent: all. */
  readonly limits: readonly (number | undefined)[];
  /** How far the engine before this one had come: films and music go on there. */
  readonly places: Readonly<Record<Uuid, MediaPlace>>;
}

/** What INPUT_MEDIA_POS tells. The unit of `pos` is the source's own. */
export interface MediaPlace {
  readonly pos: number;
  readonly duration: number;
  readonly index: number;
  readonly total: number;
}

/** Goes to whoever registered for this type and owner. `info` is what that callback hands over. */
export interface MediaEvent {
  readonly type: NativeCallbackType;
  /** The source's, filter's or display's uuid; empty for the client's own. */
  readonly owner: Uuid;
  readonly info: unknown;
}

/** What a page asks of main. A page that needs the result at once calls these blocking. */
export interface MediaOperations {
  /** `account`: whose scenes are wanted; without it those that are open. */
  join(account?: string): Joined;
  /** Writes the scene file now. */
  saveScenes(): void;
  /** The programme as main holds it: at first what was kept when the program last ended. */
  loadScenes(): Programme;

  /** The host wants to be seen in that live. The answer is the number of his word. */
  goOnAir(live: string): number;
  /** Whether he has said that his live is to end: a page that comes back goes on with that. */
  endLive(isWanted: boolean): void;
  /** Nothing happens when the host has said something else since that word. */
  startPush(start: PushStart): void;
  /**
   * A running push goes elsewhere, and back where it is not taken there. With `anyway` it is also connected anew
   * where it is already; that is meant without an address, too.
   */
  movePush(move: { word: number; address?: string; anyway?: boolean }): void;
  /** The host wants to be off the air, whatever his push is doing. */
  stopPush(reason: StopStreamReason): void;
  startPure(options: { address?: string }): void;
  stopPure(): void;

  recorder(): RecorderInfo;
  setRecorder(change: Partial<Pick<RecorderInfo, "FilePath" | "RecFormat">>): void;
  startRecording(): void;
  stopRecording(): void;

  /** Something for the engine to do; the answer is the engine's. */
  request(request: EngineRequest): unknown;
  /** A picture file that the caller deletes; empty when none could be made. */
  snapshot(request: PictureRequest): string;
  /** Ten seconds of what a camera gives; the source's VIDEO_RECORD event names the file. */
  recordCamera(source: Uuid): void;

  statistics(): Statistics;
  /** The engine's figures go into the log. */
  logPictures(on: boolean): void;
  adapters(): Adapter[];
  /** What WINDOW_CAPTURE and DESKTOP_CAPTURE can show; what is chosen already keeps its id. */
  windows(chosen: string): Device[];
  screens(chosen: string): Device[];
  /** Where the desktop has a window of its own for that: what its host chooses there next. Else empty. */
  desktopChoice(kind: ChoiceKind): string;
  processesByMemory(count: number): MemoryProcess[];
  openTaskManager(): void;
  /** Those of the names that the machine lacks have `need_install`. */
  fonts(names: readonly string[]): Font[];
  missingFiles(): MissingFiles[];

  /** A film with transparent parts over the pages of windows. GIF_PLAYER_STATE tells its end. */
  playGift(address: string, places: readonly GiftPlace[]): void;
  placeGift(places: readonly GiftPlace[]): void;
  /** The word of a page that shows it. */
  endGift(id: number, isPlayed: boolean): void;

  speak(text: string, voice: Voice, isForHostAlone: boolean): void;
  stopSpeaking(): void;
  /** Writes a media file's sound to an ".aac" file; fails with the reason. */
  separateSound(source: string, target: string): void;
  /** Examines what was asked for; the answers come as BEFORE_LIVE_DETECT events, one a category. */
  diagnose(request: DetectRequest): void;
  stopDiagnosis(): void;
  /** What is wrong with the pictures, sounds and films of the programme now. */
  examineLive(): readonly DetectedException[];
  /** Of a path or an address; nothing for what is no film. */
  filmFigures(film: string): FilmFigures | null;
  /** The path of a smaller film that was made of a local one; fails with the reason. */
  smallerFilm(film: string): string;
  /** Makes a smaller film of a source's, which then plays that one. Says whether it could. */
  reduceFilm(source: Uuid): boolean;
  /** The system's own window for it; the folder of recordings for files. Says whether there is one. */
  openSystemSetting(setting: SystemSetting): boolean;
  /** Ends the engine's process; a new one follows. */
  killEngine(): void;
  /** What the workbench knows of the call. */
  noteCall(notes: CallNotes): void;
  /** The room in which hosts see and hear each other; what follows comes as LINKMIC_ROOM_EVENT. */
  linkMic(request: LinkMicRequest): LinkMicOutcome;
}

/** Harmless while one runs. Its progress comes as STREAM_STATE events. */
export interface PushStart {
  /** The number of the host's word on which it rests. */
  readonly word: number;
  /** Absent: where it runs already, else the one of the settings. */
  readonly address?: string;
  /** In seconds. */
  readonly delay?: number;
  readonly stamps?: StampWish;
  /** One that runs ends before. */
  readonly isNew?: boolean;
}

/** Time stamps inside a stream. */
export interface StampWish {
  /** Milliseconds between two of them. */
  readonly every: number;
  /** How many milliseconds the service's clock, by which they count, is ahead of this machine's. */
  readonly gap: number;
}

/** `word`: the number of the host's word on which it rests. Nothing comes of an older one. */
export type LinkMicRequest =
  | { do: "isInRoom" }
  | { do: "open"; type: LinkMicType; mode: LinkMicRoomMode; config: string; word: number }
  | { do: "invite"; user: string; record: CallRecord; word: number }
  | { do: "cancel" | "kick"; user: string }
  | { do: "refuse"; user: string; record: CallRecord }
  /** `channel`: of the call that he takes; the same host may have hung up and called anew. */
  | { do: "accept"; user: string; channel: string; record: CallRecord; word: number }
  | { do: "muteSelf"; muted: boolean }
  /** `isOnlyHere`: the others of the room still hear him. */
  | { do: "mute"; user: string; muted: boolean; isOnlyHere: boolean }
  | { do: "mask"; user: string; mask: LinkMicTrackMode }
  | { do: "leave" }
  | { do: "back"; channel: string; word: number };

export interface LinkMicOutcome {
  readonly ret: boolean;
  /** A `LinkMicErrorCode`; for an invitation 1 means that the host is invited already. */
  readonly ret_code: number;
  /** As it is after that. */
  readonly room: CallRoom;
}

/** What the engine needs to know of the room. */
export interface EngineRoom {
  readonly self: string;
  /** The others do not hear this host's voice; his viewers do. */
  readonly isMuted: boolean;
  /** As they stand beside him, from the top. */
  readonly guests: readonly EngineGuest[];
  readonly relay?: RelayAccess | undefined;
}

export interface EngineGuest {
  readonly user: string;
  readonly isHeard: boolean;
  readonly isSeen: boolean;
}

/** What the engine is asked to do beyond keeping to the programme. */
export type EngineRequest =
  | { ask: "media"; source: Uuid; action: MediaAction; time?: number }
  | { ask: "button"; source: Uuid; name: string }
  | { ask: "refreshDevice"; source: Uuid }
  /** `EngineStart.isTaken` has changed. */
  | { ask: "encode"; on: boolean }
  /** Some have come, others have `gone`: by their names, "default" for the system's choice. */
  | { ask: "microphones"; gone: readonly string[] }
  /** What it mixes has not come for too long. */
  | { ask: "mixAnew" }
  /** `EngineStart.limits` have changed; `key`: a key frame is needed at once. */
  | { ask: "limit"; stream: number; bitrate?: number; key: boolean }
  /** Answers with the encoded picture's bytes. */
  | ({ ask: "picture" } & PictureRequest)
  /** Answers with the bytes of an MP4 file, after ten seconds. */
  | { ask: "clip"; source: Uuid }
  /** Plays a sound file once to the host and his viewers, or to him alone. Answers at its end, with whether anybody could hear it. */
  | { ask: "play"; sound: Uint8Array; volume: number; isForHostAlone: boolean }
  | { ask: "stopPlaying" }
  /** Answers with a `SeenSource` for each, after so many milliseconds. */
  | { ask: "look"; sources: readonly Uuid[]; time: number }
  /** Answers with a `HeardSource` for everything that is mixed, after so many milliseconds. */
  | { ask: "listen"; time: number };

/** A source's pictures as they come, before its filters. */
export interface SeenSource {
  readonly width: number;
  readonly height: number;
  /** Of the best second. */
  readonly fps: number;
  /** Absent: no picture has come. */
  readonly look?: Look;
  /** Every picture was the same. */
  readonly isStill: boolean;
}

/** In dB below full scale. */
export interface HeardSource {
  /** The highest sample of what comes in. */
  readonly loudest: number;
  /** What viewers hear between the words, after all that is done against it. */
  readonly noise: number;
}

/** In dB. Even a quiet room is louder: nothing comes from the microphone. */
export const DEAD_MICROPHONE = -90;

export type MediaAction = "play" | "pause" | "stop" | "restart" | "next" | "previous" | "seek";

export interface PictureRequest {
  /** A source, or a scene; both empty: the programme as the viewers see it. */
  readonly source?: Uuid;
  readonly scene?: Uuid;
  /** A source's picture before or after its filters. */
  readonly filtered?: boolean;
  /** 0 or absent: the picture's own size. */
  readonly width?: number;
  readonly height?: number;
  readonly type?: "image/png" | "image/jpeg";
}

export interface RecorderInfo {
  readonly FilePath: string;
  readonly RecFormat: string;
  readonly SupportRecFormatList: readonly string[];
  readonly RecordStatus: number;
}

export interface Voice {
  /** 0 to 100. */
  readonly volume: number;
  /** -10 to 10. */
  readonly rate: number;
  readonly pitch: number;
}

/** Measured figures of the programme and the machine; sizes in bytes, shares in per cent. */
export interface Statistics {
  readonly ret: true;
  /** Pictures that leave in a second; without a push those that are made. */
  readonly fps: number;
  readonly composedFps: number;
  readonly averageRenderTime: number;
  readonly netRtt: number;
  readonly encodeDropedFrames: number;
  readonly encoderTotalFrames: number;
  readonly renderDropedFrames: number;
  readonly rendertotalFrames: number;
  readonly outputs: readonly OutputStatistics[];
  readonly psnr: number;
  /** Kilobits a second. */
  readonly bitrate: number;
  readonly memoryUsed: number;
  readonly memoryAvailable: number;
  readonly memoryTotal: number;
  readonly pageFileTotal: number;
  readonly pageFileAvailable: number;
  readonly commitMemory: number;
  readonly diskAvailable: number;
  readonly cpuCurrentProcessUsage: number;
  readonly cpuSystemUsage: number;
  readonly cpuPerformance: number;
  /** Below 0: the machine has none. */
  readonly gpuUsage: number;
  readonly gpuName: string;
  readonly gpuDriverVersion: string;
  readonly processedNoiseLevelDB: number;
  readonly processedSpeechLevelDB: number;
  readonly echoLeakCnt: number;
}

export interface OutputStatistics {
  readonly bitrate: number;
  readonly droppedFrames: number;
  readonly totalFrames: number;
  /** Share of the last second's pictures that viewers never got, from 0 to 1. */
  readonly rtc_encode_dropped_rate: number;
}

/** Counted since the engine began. */
export interface PictureFigures {
  /** When they were counted, in milliseconds since the engine began. */
  readonly time: number;
  readonly composed: number;
  readonly late: number;
  readonly encoded: number;
  /** Left out because the machine was too slow, and because the line was. */
  readonly dropped: number;
  readonly spared: number;
  /** Milliseconds a picture takes to compose. */
  readonly renderTime: number;
  /** How much the encoder keeps of a picture, in dB; 0 until something was encoded. */
  readonly quality: number;
}

export interface EngineFigures extends PictureFigures {
  /** How loud the host's microphone is while he speaks and between his words, in dB below full scale. */
  readonly speech: number;
  readonly noise: number;
}

export interface Adapter {
  readonly adapterName: string;
  /** 0 discrete, 1 integrated. */
  readonly adapterType: number;
  readonly adapterIndex: number;
}

export interface MemoryProcess {
  readonly pid: number;
  readonly name: string;
  readonly exePath: string;
  readonly physicsMBs: number;
  readonly virtualMBs: number;
}

export interface Font {
  readonly name: string;
  readonly need_install: boolean;
}

export interface MissingFiles {
  readonly uuid: Uuid;
  readonly name: string;
  readonly sources: readonly { uuid: Uuid; name: string; path: string }[];
}

/**
 * A page's picture: the broker (a SharedWorker that the engine starts) hands the engine a port for
 * each display that a page draws. One picture is sent for each `next`, two are asked for at first, so
 * a page that is busy holds nothing up.
 */
export type ToSurface = {
  readonly width: number;
  readonly height: number;
  /** I420, BT.709, limited range. */
  readonly picture: ArrayBuffer;
  /** When it was composed, in milliseconds since 1970. */
  readonly time: number;
};
export type FromSurface =
  /** The size in device pixels in which it is shown; 0 while it is not. */
  { readonly width: number; readonly height: number } | "next";

/** Nothing leaves the machine, or it does again: for how long that has been so. */
export interface Standstill {
  readonly isOver: boolean;
  readonly milliseconds: number;
}

/** Levels of everything that can be heard, on a port for pages that show meters. */
export type Levels = Readonly<Record<Uuid, readonly [peak: number, hold: number]>>;

/** Value of the programme: cameras that other programs make up may not be used at present. */
export const WITHOUT_VIRTUAL_CAMERAS = "without-virtual-cameras";
