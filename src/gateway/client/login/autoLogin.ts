import { settings } from "#common/settings.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";

/** A script of the marketplace's own pages that renews a login without asking. */
interface AutoLogin {
  checkAutoLogin?: () => boolean;
  refreshAutoLogin?: () => Promise<unknown>;
}
const plugin = () => (pageGlobals.lib ?? {}) as AutoLogin;
const isAutoLoginActive = () => !!plugin().refreshAutoLogin && plugin().checkAutoLogin?.() === true;

/** Whether the script has renewed the login. */
export async function refreshLogin(): Promise<boolean> {
  if (!isAutoLoginActive()) return false;
  try {
    await plugin().refreshAutoLogin?.();
    return true;
  } catch {
    return false; // the ordinary login takes its place
  }
}

const AUTO_LOGIN_ID = "lib-auto-login-lazy-load-id";

function loadAutoLogin(): Promise<void> {
  if (document.getElementById(AUTO_LOGIN_ID)) return Promise.resolve();
  return new Promise((resolve) => {
    const script = document.createElement("script");
    script.id = AUTO_LOGIN_ID;
    script.src = settings.autoLoginScriptAddress;
    script.addEventListener("load", () => resolve());
    script.addEventListener("error", () => resolve());
    document.head.append(script);
  });
}

/** Brings the script where it is missing. Completes only when the login is renewed. */
export async function autoLoginSync(): Promise<"SUCCESS"> {
  if (!isAutoLoginActive()) await loadAutoLogin();
  if (!isAutoLoginActive()) return new Promise(() => undefined);
  await plugin().refreshAutoLogin?.();
  return "SUCCESS";
}
