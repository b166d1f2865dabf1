/** On which a page hands its log lines to main, as level and text. */
export const PageLogChannel = {
  /** For the page's own log file. */
  FILE: "page-log:file",
  /** For the main process's log. */
  MAIN: "page-log:main",
} as const;
export type PageLogChannel = (typeof PageLogChannel)[keyof typeof PageLogChannel];
