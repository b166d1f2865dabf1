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
