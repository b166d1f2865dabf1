export interface Cookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  secure: boolean;
  httpOnly: boolean;
  /** Ends with the browser. */
  session: boolean;
  /** Seconds since 1970; absent for session cookies. */
  expirationDate?: number;
  sameSite?: "none" | "lax" | "strict";
}
