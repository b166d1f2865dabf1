import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { acceptLogin } from "#gateway/client/acceptLogin.ts";
import { findUser, type LoginCheck, LoginProblem } from "#gateway/client/confirmLogin.ts";
import type { CurrentUser } from "#gateway/protocol/calls/account.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { reportLoginFail } from "#telemetry/monitorHolder.ts";

/** Right after the machine's start the network may not be there yet; that is no reason to sign in. */
async function patientlyFindUser(): Promise<LoginCheck> {
  for (let left = 3; ; left--) {
    const check = await findUser();
    if (check.problem !== LoginProblem.API_FAIL || left === 0) return check;
    await new Promise((resolve) => setTimeout(resolve, 500));
  }
}

/**
 * Nobody is sent away from a live or a recording that runs, because the service is down for a moment. Where
 * the login has ended indeed, the next call asks for a new one.
 */
function hostAtWork(): CurrentUser | undefined {
  if (!reasonToStay()) return undefined;
  return {
    userNumId: textOf(localStore.get(StoreKey.LOGIN_ID)),
    nick: textOf(localStore.get(StoreKey.LOGIN_NAME)),
  };
}

/** When the workbench starts: the host whose login still holds; nothing when he must sign in. */
export async function verifyLogin(): Promise<CurrentUser | undefined> {
  const endsWithProgram = localStore.isOn(StoreKey.IS_LOGOUT_WHEN_APP_EXIT);
  const isLoginSuccess = localStore.isOn(StoreKey.LOGIN_SUCCESS);
  rendererLogger.info("[streaming]logoutWhenAppExit", endsWithProgram, isLoginSuccess);
  if (endsWithProgram && !isLoginSuccess) return undefined;

  const check = await patientlyFindUser();
  if (check.problem) {
    const { problem, reason } = check;
    const text = problem === LoginProblem.API_FAIL ? "[streaming]登陆失败" : "[streaming]登录失败";
    rendererLogger.info(text, JSON.stringify(reason));
    reportLoginFail({ pageId: WindowType.STREAMING, type: problem, isLoginSuccess });
    return hostAtWork();
  }
  const { user } = check;
  rendererLogger.info("[streaming]登录成功", user.userNumId);
  acceptLogin(user);
  return user;
}
