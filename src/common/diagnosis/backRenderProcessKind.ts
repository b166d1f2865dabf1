/** What a programme rendered in the background is for. */
export const BackRenderProcessKind = {
  AB_PROCESS: 0,
  LOCAL_PURE_RECORD_PROCESS: 1,
  CLOUD_PURE_STREAM_PROCESS: 2,
} as const;
export type BackRenderProcessKind =
  (typeof BackRenderProcessKind)[keyof typeof BackRenderProcessKind];
