import { settings } from "#common/settings.ts";
import { config } from "#gateway/client/vgate/config.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";
import { FailureText, RESPONSE_TYPE, VgateFailure } from "#gateway/client/vgate/record.ts";
import { isSafari, pageDomainOf } from "#gateway/client/vgate/surroundings.ts";
import type { Middleware } from "#gateway/client/vgate/vgateRequest.ts";
import { isSessionFailure } from "#gateway/protocol/ret.ts";

/** Sends the host to the login when his session has ended, and calls again after it. */
export const loginMiddleware: Middleware = async function loginMiddleware(next) {
  await next();
  const { options, params } = this;
  const answer = options.retJson;
  if (!answer || !isSessionFailure(answer.ret)) return;
  answer.retType = RESPONSE_TYPE.SESSION_EXPIRED;
  const wanted = config.LoginRequest || options.LoginRequest || params.needLogin === true;
  if (!options.H5Request || !wanted) return;

  const login = pageGlobals.lib?.login;
  if (!login) throw new VgateFailure(FailureText.LOGIN_NOT_FOUND);
  const ownPage = (options.pageDomain ?? pageDomainOf(location.hostname)) === settings.domain;
  if (isSafari(navigator.userAgent) && options.safariGoLogin && !ownPage) {
    login.goLogin();
    return;
  }
  try {
    await login.goLoginAsync();
  } catch (reason) {
    throw new VgateFailure(
      reason === "CANCEL" ? FailureText.LOGIN_CANCEL : FailureText.LOGIN_FAILURE,
    );
  }
  await this.repeat();
};
