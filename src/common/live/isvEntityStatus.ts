/**
 * Status of an interactive game package that the workbench reports back to the window that asked.
 */
export const IsvEntityStatus = {
  UNDOWNLOAD: 0,
  DOWNLOADING: 1,
  DOWNLOADED: 2,
  RUNNING: 3,
} as const;
export type IsvEntityStatus = (typeof IsvEntityStatus)[keyof typeof IsvEntityStatus];
