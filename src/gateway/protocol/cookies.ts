/** Names of the cookies that client and service agree on. All belong to the marketplace's domain. */
export const GatewayCookie = {
  /** `token_anything`: the token signs the calls. */
  TOKEN: "_m_h5_tk",
  /** Goes with the token; the client only erases it. */
  TOKEN_SEAL: "_m_h5_tk_enc",
  /**
   * The same token for calls that cross domains. The client writes it itself, from the answer's `c`,
   * and sends its whole value back as the query's `c`: `token_anything;anything`.
   */
  CROSS_DOMAIN_TOKEN: "_m_h5_c",
  /** The saved result of a verification, JSON text. */
  VERIFICATION: "_m_h5_smt",
} as const;

export const LoginCookie = {
  /** The session itself; no script may read it. */
  SESSION: "cookie2",
  /** The account's name, percent-encoded. */
  NICK: "_w_jw_nick",
  /** The account's name with `\u` escapes. */
  ESCAPED_NICK: "_nk_",
  OTHER_ESCAPED_NICK: "snk",
  /** The sub-account's name, percent-encoded. */
  SUB_ACCOUNT_NICK: "sn",
  /** Goes with forms to the live platform, which so knows that the host's own pages send them. */
  FORM_TOKEN: "_jw_token_",
} as const;

/** The token in the value of either token cookie; empty when there is none. */
export function tokenIn(cookieValue: string | undefined): string {
  return cookieValue?.split(";", 1)[0]?.split("_", 1)[0] ?? "";
}
