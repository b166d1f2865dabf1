/** How a page asks main for the marketplace's cookies; each is a blocking call. */
export const VgateChannel = {
  CurrentSessionCookiesOpr: "IPC_HOST_VGATE_CURRENT_SESSION_COOKIES_OPR",
  DefaultSessionCookiesOpr: "IPC_HOST_VGATE_DEFAULT_SESSION_COOKIES_OPR",
  AddRequestOriginHeader: "IPC_HOST_VGATE_ADD_REQUEST_ORIGIN_HEADER",
  /**
   * True for the one page that may ask the host to sign in again. Main decides, because several
   * pages learn of a lost session at the same moment.
   */
  ClaimLogin: "IPC_HOST_VGATE_CLAIM_LOGIN",
} as const;
export type VgateChannel = (typeof VgateChannel)[keyof typeof VgateChannel];
