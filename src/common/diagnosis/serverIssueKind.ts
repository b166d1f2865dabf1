/** In which way the engine stopped answering. */
export const ServerIssueKind = {
  IPC: 0,
  FREEZ: 1,
  LAG: 2,
} as const;
export type ServerIssueKind = (typeof ServerIssueKind)[keyof typeof ServerIssueKind];
