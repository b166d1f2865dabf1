/** How good the network is for the push. */
export const NetworkState = {
  OVLIVE_NETWORK_GOOD: 0,
  OVLIVE_NETWORK_NORMAL: 1,
  OVLIVE_NETWORK_BAD: 2,
  OVLIVE_NETWORK_NONE: 3,
} as const;
export type NetworkState = (typeof NetworkState)[keyof typeof NetworkState];
