import { settings } from "#common/settings.ts";
import { config } from "#gateway/client/vgate/config.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";

const SCRIPT_ID = "tallyx-lomar";
const POLL_INTERVAL = 100;
const LONGEST_WAIT = 20_000;

const isReady = () => !!pageGlobals.etSign;

/** Brings the script that signs addresses, once a page. */
export function loadSecurityModule(): void {
  if (isReady() || document.getElementById(SCRIPT_ID)) return;
  const script = document.createElement("script");
  script.id = SCRIPT_ID;
  script.async = true;
  script.src = settings.securityScriptAddress;
  document.head.append(script);
}

/** The first step of a page's first call: with `EtRequest` on, the calls wait for that script. */
export async function waitForSecurityModule(next: () => Promise<void>): Promise<void> {
  if (config.EtRequest && !isReady() && !config.QstAppName) {
    loadSecurityModule();
    await new Promise<void>((resolve) => {
      const end = () => {
        clearInterval(poll);
        clearTimeout(limit);
        resolve();
      };
      const poll = setInterval(() => isReady() && end(), POLL_INTERVAL);
      const limit = setTimeout(end, LONGEST_WAIT);
      pageGlobals.etReady = end;
    });
  }
  await next();
}
