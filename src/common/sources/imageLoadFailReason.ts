/** Why an image could not be shown. */
export const ImageLoadFailReason = {
  SizeOverflow: "SizeOverflow",
  MemoryOverflow: "MemoryOverflow",
  FileCorruption: "FileCorruption",
  Unknown: "Unknown",
} as const;
export type ImageLoadFailReason = (typeof ImageLoadFailReason)[keyof typeof ImageLoadFailReason];
