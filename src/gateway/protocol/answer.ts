/** What the gateway answers, whichever way the call came. */
export interface GatewayAnswer<Data = unknown> {
  api: string;
  v: string;
  ret: string[];
  data: Data;
  traceId?: string;
  /** A new token for calls that cross domains; see `GatewayCookie.CROSS_DOMAIN_TOKEN`. */
  c?: string;
  /** With `RetMark.CHECK_SCRIPT`. */
  uuid?: string;
  serid?: string;
}

/** `data` of an answer that asks for a verification: a page that the client shows in a frame. */
export interface VerificationDemand {
  url: string;
  /** For phones. */
  h5url?: string;
  /** CSS lengths; 420px by 320px when absent. */
  dialogSize?: { width?: string; height?: string };
}

/**
 * What the verification's page posts to the page around it, as JSON text. `content` is JSON text again,
 * percent-encoded: fields that the call is sent with when it is repeated.
 */
export interface VerificationResult {
  type: "child";
  content: string;
}
