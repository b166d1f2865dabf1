/**
 * Names that the service, stored settings and pages of the service speak, and that nothing here asks for
 * yet. Whoever needs one moves it to its subject.
 */

/** Which power-level table of the device power configuration applies. */
export const PowerKind = {
  CPU: "cpu",
  GPU: "gpu",
} as const;
export type PowerKind = (typeof PowerKind)[keyof typeof PowerKind];

/** Features checked against each other before use (hot stream, link-mic, pure stream). */
export const FeatureKind = {
  HOT_STREAM: 0,
  LINK_MIC: 1,
  PURE_FLOW: 2,
} as const;
export type FeatureKind = (typeof FeatureKind)[keyof typeof FeatureKind];

/** The values that a `monitoringType` setting may have. */
export const NativeMonitoringType = {
  OVLIVE_MONITORING_TYPE_NONE: 0,
  OVLIVE_MONITORING_TYPE_MONITOR_ONLY: 1,
  OVLIVE_MONITORING_TYPE_MONITOR_AND_OUTPUT: 2,
} as const;
export type NativeMonitoringType = (typeof NativeMonitoringType)[keyof typeof NativeMonitoringType];

/** Why a media source refused its file. */
export const MediaErrorReason = {
  FILE_SIZE_INVALID: "file_size_invalid",
} as const;
export type MediaErrorReason = (typeof MediaErrorReason)[keyof typeof MediaErrorReason];

export const ScreenType = { NORMAL: "NORMAL", FOLD: "FOLD" } as const;

export const DeviceType = { PHONE: "PHONE", PAD: "PAD" } as const;
