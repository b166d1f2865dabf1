/** Why a media source refused its file. */
export const MediaErrorReason = {
  FILE_SIZE_INVALID: "file_size_invalid",
} as const;
export type MediaErrorReason = (typeof MediaErrorReason)[keyof typeof MediaErrorReason];
