import { acceptLogin } from "#gateway/client/acceptLogin.ts";
import { queryCurrentUser } from "#gateway/client/queryCurrentUser.ts";
import { vgateClient } from "#gateway/client/vgateClient.ts";
import type { CurrentUser } from "#gateway/protocol/calls/account.ts";

/** Why a login with the marketplace is none for the program. */
export const LoginProblem = {
  /** Its cookies are not there. */
  VGATE_CHECK_FAIL: "VGATE_CHECK_FAIL",
  /** The gateway knows nobody by them. */
  API_CHECK_FAIL: "API_CHECK_FAIL",
  /** The gateway did not answer. */
  API_FAIL: "API_FAIL",
} as const;
export type LoginProblem = (typeof LoginProblem)[keyof typeof LoginProblem];

export type LoginCheck =
  | { user: CurrentUser; problem?: undefined }
  | { problem: LoginProblem; reason?: unknown };

/** After the web form: when somebody is signed in indeed, he is now here too. */
export async function confirmLogin(): Promise<LoginCheck> {
  if (!vgateClient.isLogin()) return { problem: LoginProblem.VGATE_CHECK_FAIL };
  const check = await findUser();
  if (!check.problem) acceptLogin(check.user);
  return check;
}

/** Whom the gateway knows by the session's cookies. */
export async function findUser(): Promise<LoginCheck> {
  try {
    const user = await queryCurrentUser();
    return user.userNumId ? { user } : { problem: LoginProblem.API_CHECK_FAIL, reason: user };
  } catch (reason) {
    return { problem: LoginProblem.API_FAIL, reason };
  }
}
