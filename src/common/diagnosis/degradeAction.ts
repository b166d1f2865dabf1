/** Actions of the performance degrade, keyed by these strings in the remote performance setting. */
export const DegradeAction = {
  CLOSE_EXTERNAL_APP: "closeExternalApp",
  LOW_CAMERA_FPS_TIPS: "lowCameraFpsTips",
  SWITCH_H265_CODEC: "switchH265Codec",
  LOWER_FRAME_RATE: "lowerFrameRate",
  CLOSE_CURRENT_APP_FEATURE: "closeCurrentAppFeature",
  LOWER_RESOLUTION: "lowerResolution_V1",
} as const;
export type DegradeAction = (typeof DegradeAction)[keyof typeof DegradeAction];
