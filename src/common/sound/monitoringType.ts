/** Whether a source is heard on this machine, in the programme, or in both. */
export const MonitoringType = {
  MONITOR_OFF: 0,
  MONITOR_ONLY: 1,
  MONITOR_AND_OUTPUT: 2,
} as const;
export type MonitoringType = (typeof MonitoringType)[keyof typeof MonitoringType];
