/** Files that image and media sources take. */
export const IMAGE_EXTENSIONS = ["jpg", "jpeg", "png", "bmp", "gif", "apng"];
export const MEDIA_EXTENSIONS = [
  "ts",
  "gif",
  "apng",
  "mp3",
  "flac",
  "m4a",
  "mp4",
  "mov",
  "avi",
  "flv",
  "mkv",
];

export function isImageFile(path: string): boolean {
  return IMAGE_EXTENSIONS.includes(extensionOf(path));
}

export function isMediaFile(path: string): boolean {
  return MEDIA_EXTENSIONS.includes(extensionOf(path));
}

/** What the file choosers of image and media sources offer. */
export const IMAGE_ACCEPT = "image/*, .gif, .GIF, .apng, .APNG";
export const MEDIA_ACCEPT = "video/*, .flv, .mkv, .ts, .TS, .apng, .APNG";

function extensionOf(path: string): string {
  return path.slice(path.lastIndexOf(".") + 1).toLowerCase();
}

/** Where a media source stands. */
export const MediaPlayState = {
  NONE: 0,
  PLAYING: 1,
  OPENING: 2,
  BUFFERING: 3,
  PAUSED: 4,
  STOPPED: 5,
  ENDED: 6,
  ERROR: 7,
} as const;
export type MediaPlayState = (typeof MediaPlayState)[keyof typeof MediaPlayState];

/** What a media source reports. */
export const MediaStateEvent = {
  MediaStart: "MediaStart",
  MediaStartRendering: "MediaStartRendering",
  MediaStop: "MediaStop",
  MediaPause: "MediaPause",
  MediaEnd: "MediaEnd",
  MediaNext: "MediaNext",
  MediaError: "MediaError",
} as const;
export type MediaStateEvent = (typeof MediaStateEvent)[keyof typeof MediaStateEvent];

/** What an image source reports. */
export const ImageCallbackEvent = {
  SourceLoadFailed: "SourceLoadFailed",
  ImageSourceNeedInitLinearAlpha: "ImageSourceNeedInitLinearAlpha",
  SourceStartRendering: "SourceStartRendering",
} as const;
export type ImageCallbackEvent = (typeof ImageCallbackEvent)[keyof typeof ImageCallbackEvent];

/** Why an image could not be shown. */
export const ImageLoadFailReason = {
  SizeOverflow: "SizeOverflow",
  MemoryOverflow: "MemoryOverflow",
  FileCorruption: "FileCorruption",
  Unknown: "Unknown",
} as const;
export type ImageLoadFailReason = (typeof ImageLoadFailReason)[keyof typeof ImageLoadFailReason];

/** How a slide show goes on: its `slide_mode`. */
export const AdjustMode = {
  MODE_MANUAL: "mode_manual",
  MODE_AUTO: "mode_auto",
} as const;
export type AdjustMode = (typeof AdjustMode)[keyof typeof AdjustMode];
