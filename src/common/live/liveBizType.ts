/** A live of this business type cannot be resumed on the desktop. */
export const LiveBizType = {
  CHATROOM: "chatroom",
} as const;
export type LiveBizType = (typeof LiveBizType)[keyof typeof LiveBizType];
