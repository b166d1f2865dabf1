import type { Size } from "#common/mainWindow.ts";
import { AdjustMode } from "#common/media.ts";
import { DeviceKind, SourceType } from "#common/sources.ts";
import type { SourceSetting, SourceSettingValues } from "#common/sourceSettings.ts";
import { nameOf } from "#common/text.ts";

/** What is true of some kinds of source and not of others. */
type Trait =
  /** A camera of this machine or a phone's. */
  | "camera"
  /** The host himself is to be seen: a camera, or one behind a capture card. */
  | "host"
  /** Its content is a device's input. */
  | "captureDevice"
  /** A device or a media file: its sound has the filter against noise. */
  | "mediaDevice"
  /** Only to be heard. */
  | "sound"
  /** Shows one file, which the settings name. */
  | "file"
  /** Has nothing to show until the host has given it a file or words. */
  | "filledInEditor"
  /** Shows one file of a list after the other. */
  | "slides"
  | "film"
  /** Its pictures may come interlaced. */
  | "interlaced"
  /** Shows what is on this machine's screen. */
  | "screen"
  | "words"
  /** Its sound is set in its own editor too. */
  | "soundInEditor"
  /** Nothing here can show it. */
  | "unavailable";

interface SourceKind {
  /** What a host calls it; empty for a kind that he never sees. */
  readonly label: string;
  /** The text under which reports name it; empty for a kind that they never name. */
  readonly id: string;
  readonly is: readonly Trait[];
  /** The host adds it himself: what it is called there, and what click logs call the button, if anything. */
  readonly offered?: { readonly name: string; readonly log: string };
  /** How the window that edits it is headed, and its size where that is its own. */
  readonly editor?: SourceEditorHead;
  /** The settings that say what it shows: as long as all of them are empty, that is nothing. */
  readonly shows?: readonly SourceSetting[];
  /** What its volume control is marked with; a sound among others without one. */
  readonly device?: DeviceKind;
  /** What it does as long as its settings say nothing: editors show it, and the engine goes by it. */
  readonly defaults?: Readonly<Record<string, unknown>>;
}

interface SourceEditorHead {
  readonly title: string;
  readonly size?: Size;
}

type Name = keyof typeof SourceType;

const cameraEditor = { title: "摄像头设置" };
const file = ["file", "local_file", "input"] as const;
const slides = {
  slide_mode: AdjustMode.MODE_AUTO,
  transition: "fade",
  slide_time: 8000,
  transition_speed: 700,
  loop: true,
} as const;

/** What every part of the program has to know of a kind of source. */
export const sourceKinds = {
  CAMERA: {
    label: "摄像头",
    id: "dshow_input",
    is: ["camera", "host", "captureDevice", "mediaDevice", "interlaced"],
    offered: { name: "摄像头", log: "sheXiangTou" },
    shows: ["video_device_id"],
    editor: cameraEditor,
    device: DeviceKind.VIDEO,
  },
  MOBILE_CAMERA: {
    label: "手机摄像头",
    id: "mobile_camera_source",
    is: ["camera", "host", "captureDevice", "mediaDevice"],
    offered: { name: "手机摄像头", log: "" },
    shows: ["device_uuid"],
    editor: cameraEditor,
    device: DeviceKind.VIDEO,
  },
  DECKLINK: {
    label: "采集卡",
    id: "decklink-input",
    is: ["host", "captureDevice", "mediaDevice", "interlaced", "soundInEditor"],
    offered: { name: "BMD采集卡", log: "bMDCaiJiKa" },
    shows: ["device_hash"],
  },
  IMAGE: {
    label: "图片",
    id: "image_source",
    is: ["file", "filledInEditor"],
    offered: { name: "图片", log: "tuPian" },
    shows: file,
  },
  MEDIA: {
    label: "视频",
    id: "ffmpeg_source",
    is: ["file", "filledInEditor", "film", "mediaDevice", "interlaced", "soundInEditor"],
    offered: { name: "视频", log: "shiPin" },
    shows: file,
    defaults: { looping: false, restart_on_activate: true, clear_on_media_end: true },
  },
  SLIDERSHOW: {
    label: "幻灯片",
    id: "slideshow",
    is: ["slides"],
    offered: { name: "幻灯片", log: "huanDengPian" },
    shows: ["files"],
    editor: { title: "幻灯片设置", size: { width: 600, height: 500 } },
    defaults: slides,
  },
  VLC_VIDEO: {
    label: "视频轮播",
    id: "",
    is: ["slides", "film", "interlaced"],
    offered: { name: "视频轮播", log: "shiPinLunBo" },
    shows: ["playlist"],
    editor: { title: "视频轮播", size: { width: 600, height: 500 } },
    // its films follow each other without a pause, unless the host wishes one
    defaults: { ...slides, slide_time: 50 },
  },
  WINDOW_CAPTURE: {
    label: "本地窗口",
    id: "window_capture",
    is: ["screen"],
    offered: { name: "窗口共享", log: "chuangKouGongXiang" },
    shows: ["window"],
  },
  DESKTOP_CAPTURE: {
    label: "桌面共享",
    id: "monitor_capture",
    is: ["screen"],
    offered: { name: "桌面共享", log: "zhuoMianGongXiang" },
  },
  GAME_CAPTURE: {
    label: "游戏画面",
    id: "game_capture",
    is: ["screen"],
    offered: { name: "游戏进程", log: "youXiJinCheng" },
    shows: ["window"],
  },
  TIMER: {
    label: "倒计时",
    id: "timer",
    is: ["words"],
    offered: { name: "倒计时", log: "daoJiShi" },
    editor: { title: "倒计时设置", size: { width: 600, height: 436 } },
  },
  TEXT: {
    label: "文本",
    id: "text_gdiplus",
    is: ["words", "filledInEditor"],
    offered: { name: "文本", log: "wenBen" },
    shows: ["text"],
    editor: { title: "文本设置", size: { width: 570, height: 357 } },
  },
  AUDIO_INPUT: {
    label: "音频输入",
    id: "wasapi_input_capture",
    is: ["sound", "captureDevice", "mediaDevice"],
    device: DeviceKind.INPUT,
  },
  AUDIO_OUTPUT: {
    label: "音频输出",
    id: "wasapi_output_capture",
    is: ["sound", "mediaDevice"],
    device: DeviceKind.OUTPUT,
  },
  VIDEO_FRAME: { label: "连麦画面", id: "videoframe_source", is: [] },
  COLOR: { label: "颜色", id: "color", is: [] },
  LYRIC_HELPER: { label: "", id: "", is: ["words"], shows: ["text"] },
  GROUP: { label: "", id: "", is: [] },
  BROWSER: { label: "浏览器窗口", id: "browser", is: ["unavailable"] },
  CUSTOM: { label: "自定义", id: "custom", is: ["unavailable"] },
  VLC_HUMAN: { label: "数字人", id: "", is: ["unavailable"] },
  MOCKED_VOLCONTROL_SOURCE: { label: "", id: "", is: [] },
} as const satisfies Readonly<Record<Name, SourceKind>>;

type Kinds = typeof sourceKinds;

/** The kinds that a host adds himself, by their names and as types. */
export type HostSource = {
  [Each in Name]: Kinds[Each] extends { offered: object } ? Each : never;
}[Name];
export type HostSourceType = (typeof SourceType)[HostSource];

/** The kinds of which it is true. */
export type SourceTypeThat<Is extends Trait> = {
  [Each in Name]: Is extends Kinds[Each]["is"][number] ? (typeof SourceType)[Each] : never;
}[Name];

const kinds: ReadonlyMap<unknown, SourceKind> = new Map(
  Object.entries(SourceType).map(([name, type]) => [type, sourceKinds[name as Name]]),
);

/** Nothing for what is no kind of source. */
export const kindOf = (type: unknown): SourceKind | undefined => kinds.get(type);

export const isSource = <Is extends Trait>(type: unknown, is: Is): type is SourceTypeThat<Is> =>
  kindOf(type)?.is.includes(is) ?? false;

export const isHostSource = (type: unknown): type is HostSourceType =>
  kindOf(type)?.offered !== undefined;

const isGiven = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));

/** Whether it has been told what to show, if it has to be. */
export function hasSubject(type: unknown, settings: SourceSettingValues): boolean {
  const { shows } = kindOf(type) ?? {};
  return !shows || shows.some((name) => isGiven(settings[name]));
}

const column = (field: "label" | "id") =>
  Object.fromEntries(
    Object.entries(sourceKinds).map(([name, kind]) => [name, kind[field]]),
  ) as Readonly<Record<Name, string>>;

export const SourceTypeLabel = column("label");
export const SourceTypeId = column("id");

/** Both are empty for a kind that has none, and for what is no kind of source. */
export const labelOf = (type: unknown) => textAt(SourceTypeLabel, type);
export const sourceTypeId = (type: unknown) => textAt(SourceTypeId, type);

function textAt(texts: typeof SourceTypeId, type: unknown): string {
  const name = nameOf(SourceType, type);
  return name ? texts[name] : "";
}

export const sourceEditorHead = (type: unknown): SourceEditorHead =>
  kindOf(type)?.editor ?? { title: "设置" };

export const isCameraType = (type: unknown) => isSource(type, "camera");
export const isCaptureDeviceSource = (type: unknown) => isSource(type, "captureDevice");
export const isMediaDeviceSource = (type: unknown) => isSource(type, "mediaDevice");
