/** Names of the rooms with many hosts in the room protocol. */
export const LinkMicMultiMode = {
  BB_MULTI: "bb_multiple",
  BB_MULTI_PK: "bb_pk_multiple",
} as const;
export type LinkMicMultiMode = (typeof LinkMicMultiMode)[keyof typeof LinkMicMultiMode];
