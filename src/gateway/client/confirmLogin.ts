import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { queryCurrentUser } from "#gateway/client/queryCurrentUser.ts";
import { vgateClient } from "#gateway/client/vgateClient.ts";
import type { CurrentUser } from "#gateway/protocol/calls/account.ts";
import { host } from "#platform/desktop/page/host.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Why a login in the web form is none for the program. */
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

/** After the web form: when somebody is signed in indeed, writes him down and tells main. */
export async function confirmLogin(): Promise<LoginCheck> {
  if (!vgateClient.isLogin()) return { problem: LoginProblem.VGATE_CHECK_FAIL };
  let user: CurrentUser;
  try {
    user = await queryCurrentUser();
  } catch (reason) {
    return { problem: LoginProblem.API_FAIL, reason };
  }
  const { userNumId, nick } = user;
  if (!userNumId) return { problem: LoginProblem.API_CHECK_FAIL, reason: user };
  localStore.setList([
    { key: StoreKey.LOGIN_LAST_ID, value: localStore.get(StoreKey.LOGIN_ID) },
    { key: StoreKey.LOGIN_ID, value: userNumId },
    { key: StoreKey.LOGIN_NAME, value: nick },
    { key: StoreKey.LOGIN_SUCCESS, value: "true" },
  ]);
  host.post(IpcChannel.LOGIN_SUCCESS, { userId: userNumId, username: nick });
  return { user };
}
