/** The values that a `monitoringType` setting may have. */
export const NativeMonitoringType = {
  OVLIVE_MONITORING_TYPE_NONE: 0,
  OVLIVE_MONITORING_TYPE_MONITOR_ONLY: 1,
  OVLIVE_MONITORING_TYPE_MONITOR_AND_OUTPUT: 2,
} as const;
export type NativeMonitoringType = (typeof NativeMonitoringType)[keyof typeof NativeMonitoringType];
