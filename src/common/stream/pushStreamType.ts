/** Who presents a live that mixes a digital presenter and a real host. */
export const PushStreamType = {
  DIGITAL: "digital",
  NORMAL: "normal",
} as const;
export type PushStreamType = (typeof PushStreamType)[keyof typeof PushStreamType];
