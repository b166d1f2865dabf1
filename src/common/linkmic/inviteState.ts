/** Where a link-mic invitation stands. */
export const InviteState = {
  NULL: 0,
  INVITING: 1,
  ACCEPT: 2,
  REFUSE: 3,
  TIMEOUT: 4,
} as const;
export type InviteState = (typeof InviteState)[keyof typeof InviteState];
