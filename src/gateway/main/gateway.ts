import type { LocalStore } from "#common/stores.ts";
import { WindowType } from "#common/windowType.ts";
import { answerCookieCalls, keepLogin, type ReportProblem } from "#gateway/main/cookieBridge.ts";
import { guardLogin } from "#gateway/main/loginGuard.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";

/** Main's part in the pages' gateway calls: the session's cookies, and who asks for a new login. */
export function serveGateway(
  desktop: Desktop,
  store: LocalStore,
  reportProblem: ReportProblem,
): void {
  answerCookieCalls(desktop, reportProblem);
  keepLogin(desktop.cookies, store, reportProblem);
  guardLogin(desktop.messages, store, () =>
    desktop.windows.find(({ address }) => address.includes(`/${WindowType.LOGIN}.html`)),
  );
}
