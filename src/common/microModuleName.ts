/**
 * Names of the remote page modules that panels and windows host; the remote module configuration
 * is keyed by these names.
 */
export const MicroModuleName = {
  LIVE_CHART: "live-chart",
  LIVE_TOOLBOX: "live-toolbox",
  LIVE_BENCH_COPY_TOOLBOX: "live-bench-copy-toolbox",
  LIVE_COMMODITIES: "live-commodities",
  STRATEGY: "strategy",
  LIVE_ACCOUNT_BIND: "live-account-bind",
  LIVE_NEW_REWARD: "zdv-live-reward",
  LIVE_NEW_COMMENT: "zdv-live-comments",
  LIVE_ACTIVE_USER: "zdv-user-activity-list",
  LIVE_ACTIVE_USER_DETAIL: "zdv-active-user-detail",
  LIVE_GREEN_SCREEN_EDIT: "zdv-live-green-screen-edit",
  LIVE_ENDING: "zdv-ending",
  ZDV_COPILOT: "zdv-copilot",
  LIVE_COPILOT: "live-copilot",
} as const;
export type MicroModuleName = (typeof MicroModuleName)[keyof typeof MicroModuleName];
