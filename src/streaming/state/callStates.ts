import { LinkMicType } from "#common/linkmic.ts";

/** Where a link-mic call stands. */
export const CallState = {
  CALLING: 0,
  CALLED: 1,
  CONNECTING: 2,
  CONNECTED: 3,
  TIMEOUT: 4,
  DENYED: 5,
  ENDED: 6,
} as const;
export type CallState = (typeof CallState)[keyof typeof CallState];

/** Why a link-mic call ended. */
export const HangupCode = {
  E_HANGUP_CODE_BY_SELF: 20000,
  E_HANGUP_CODE_REMOTE: 20100,
  E_HANGUP_CODE_BACK_GROUND: 20110,
  E_HANGUP_CODE_NETWORK_ERROR: 20120,
  E_HANGUP_CODE_LOCK_SCREEN: 20130,
  E_HANGUP_CODE_CAPTURE_ERROR: 20140,
  E_HANGUP_CODE_INC_CALL: 20150,
  E_HANGUP_CODE_ALL_BY_SELF: 20160,
  E_HANGUP_CODE_ROOM_FULL: 20170,
  E_HANGUP_CODE_FIRST_FRAME_TIMEOUT: 20180,
  E_HANGUP_CODE_REMOTE_LEFT: 20190,
  E_HANGUP_CODE_IN_INVITE: 20200,
  E_HANGUP_CODE_CALL_TIMEOUT: 20210,
  E_HANGUP_CODE_MAKE_CALL_ERROR: 20220,
  E_HANGUP_CODE_ANSWER_CALL_ERROR: 20230,
  E_HANGUP_CODE_REMOTE_REJECT: 20240,
} as const;
export type HangupCode = (typeof HangupCode)[keyof typeof HangupCode];

/** Names of the rooms with many hosts in the room protocol. */
export const LinkMicMultiMode = {
  BB_MULTI: "bb_multiple",
  BB_MULTI_PK: "bb_pk_multiple",
} as const;
export type LinkMicMultiMode = (typeof LinkMicMultiMode)[keyof typeof LinkMicMultiMode];

/** Names of the PK forms. */
export const PkMode = {
  MULTI_PK: "multiPk",
} as const;
export type PkMode = (typeof PkMode)[keyof typeof PkMode];

/** Who decides how the pictures of a link-mic room are laid out. */
export const LayoutControl = {
  AUTO: 0,
  CLIENT: 1,
  SERVER: 2,
} as const;
export type LayoutControl = (typeof LayoutControl)[keyof typeof LayoutControl];

/** Rooms in which one guest's leaving ends nothing. */
export const isForSeveral = (type: LinkMicType | undefined): boolean =>
  type === LinkMicType.BB_MULTI || type === LinkMicType.BB_MULTI_PK;
