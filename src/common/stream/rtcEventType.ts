/** What the real-time channel reports. */
export const RtcEventType = {
  OVLIVE_DEGRADETCP_EVENT: 0,
  OVLIVE_CHANNELID_UPDATE_EVENT: 1,
} as const;
export type RtcEventType = (typeof RtcEventType)[keyof typeof RtcEventType];
