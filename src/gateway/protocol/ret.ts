/**
 * An answer's `ret`: texts of the form `CODE::message`. Client and service know an outcome by a mark
 * that may stand anywhere in them.
 */
export const RetMark = {
  SUCCESS: "SUCCESS",

  // the request token
  TOKEN_EMPTY: "TOKEN_EMPTY",
  TOKEN_EXPIRED: "TOKEN_EXOIRED", // spelled so on the wire
  /** Counts as a bad token only for calls that cross domains. */
  ILLEGAL_ACCESS: "ILLEGAL_ACCESS",

  // the login
  SESSION_EXPIRED: "SESSION_EXPIRED",
  SESSION_INVALID: "SID_INVALID",
  AUTH_REJECT: "AUTH_REJECT",
  NEED_LOGIN: "NEED_LOGIN",

  // doubts about the visitor
  /** The answer names the page of the check in `url` of `data`. */
  USER_VALIDATE: "FAIL_SYS_USER_VALIDATE",
  /** With `uuid` and `serid` the client reports itself and calls again. */
  CHECK_SCRIPT: "CHECKJS_FLAG",
  /** Both ask for a verification dialog; see `VerificationDemand`. */
  VERIFICATION: "RGV587_ERROR::SM",
  ASSISTANCE: "ASSIST_FLAG",
} as const;

/** What the service answers with, whole. The client shows what follows the first "::". */
export const RetText = {
  SUCCESS: "SUCCESS::调用成功",
  TOKEN_EMPTY: "FAIL_SYS_TOKEN_EMPTY::令牌为空",
  TOKEN_EXPIRED: "FAIL_SYS_TOKEN_EXOIRED::令牌过期",
  ILLEGAL_ACCESS: "FAIL_SYS_ILLEGAL_ACCESS::非法请求",
  SESSION_EXPIRED: "FAIL_SYS_SESSION_EXPIRED::Session过期",
  SESSION_INVALID: "FAIL_SYS_SID_INVALID::Session失效",
  CALL_UNKNOWN: "FAIL_SYS_API_NOT_FOUNDED::请求API不存在",
  FIELD_MISSING: "FAIL_SYS_PARAM_MISSING::缺少参数",
  RIGHT_MISSING: "FAIL_BIZ_NO_PERMISSION::没有权限",
  FLOODED: "FAIL_SYS_FLOWLIMIT::哎哟喂,被挤爆啦,请稍后重试",
  USER_VALIDATE: "FAIL_SYS_USER_VALIDATE::请完成验证",
  CHECK_SCRIPT: "FAIL_SYS_CHECKJS_FLAG::请稍后重试",
  VERIFICATION: "RGV587_ERROR::SM::请完成验证",
  FAILED: "FAIL_SYS_SERVICE_FAULT::服务异常，请稍后重试",
} as const;

export function retHolds(ret: readonly string[] | undefined, ...marks: string[]): boolean {
  const joined = ret?.join(",") ?? "";
  return marks.some((mark) => joined.includes(mark));
}

/** Whether the account's session is what failed: only a new login helps. */
export function isSessionFailure(ret: readonly string[] | undefined): boolean {
  return retHolds(
    ret,
    RetMark.SESSION_EXPIRED,
    RetMark.SESSION_INVALID,
    RetMark.AUTH_REJECT,
    RetMark.NEED_LOGIN,
  );
}
