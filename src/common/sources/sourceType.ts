import { nameOf } from "#common/text/enumTable.ts";

/**
 * The kind of a source. `MOCKED_VOLCONTROL_SOURCE` stands for a volume control that has no
 * source of its own.
 */
export const SourceType = {
  IMAGE: 0,
  COLOR: 1,
  SLIDERSHOW: 2,
  AUDIO_INPUT: 3,
  AUDIO_OUTPUT: 4,
  DESKTOP_CAPTURE: 5,
  WINDOW_CAPTURE: 6,
  GAME_CAPTURE: 7,
  CAMERA: 8,
  TEXT: 9,
  MEDIA: 10,
  DECKLINK: 11,
  BROWSER: 12,
  CUSTOM: 13,
  VIDEO_FRAME: 15,
  LYRIC_HELPER: 16,
  VLC_HUMAN: 17,
  GROUP: 18,
  VLC_VIDEO: 19,
  MOBILE_CAMERA: 21,
  TIMER: 22,
  MOCKED_VOLCONTROL_SOURCE: 999999,
} as const;
export type SourceType = (typeof SourceType)[keyof typeof SourceType];

/** What a host calls a kind of source; kinds that he never makes himself have no name. */
export const SourceTypeLabel: Readonly<Partial<Record<keyof typeof SourceType, string>>> = {
  IMAGE: "图片",
  COLOR: "颜色",
  SLIDERSHOW: "幻灯片",
  AUDIO_INPUT: "音频输入",
  AUDIO_OUTPUT: "音频输出",
  DESKTOP_CAPTURE: "桌面共享",
  WINDOW_CAPTURE: "本地窗口",
  GAME_CAPTURE: "游戏画面",
  CAMERA: "摄像头",
  TEXT: "文本",
  MEDIA: "视频",
  DECKLINK: "采集卡",
  BROWSER: "浏览器窗口",
  CUSTOM: "自定义",
  VLC_HUMAN: "数字人",
  VLC_VIDEO: "视频轮播",
  TIMER: "倒计时",
  VIDEO_FRAME: "连麦画面",
  MOBILE_CAMERA: "手机摄像头",
};

/** The text under which reports name a kind of source. */
export const SourceTypeId: Readonly<Partial<Record<keyof typeof SourceType, string>>> = {
  IMAGE: "image_source",
  COLOR: "color",
  SLIDERSHOW: "slideshow",
  AUDIO_INPUT: "wasapi_input_capture",
  AUDIO_OUTPUT: "wasapi_output_capture",
  DESKTOP_CAPTURE: "monitor_capture",
  WINDOW_CAPTURE: "window_capture",
  GAME_CAPTURE: "game_capture",
  CAMERA: "dshow_input",
  TEXT: "text_gdiplus",
  MEDIA: "ffmpeg_source",
  DECKLINK: "decklink-input",
  BROWSER: "browser",
  CUSTOM: "custom",
  TIMER: "timer",
  VIDEO_FRAME: "videoframe_source",
  MOBILE_CAMERA: "mobile_camera_source",
};

/** Empty for a kind that reports never name. */
export function sourceTypeId(type: unknown): string {
  const name = nameOf(SourceType, type);
  return (name && SourceTypeId[name]) ?? "";
}
