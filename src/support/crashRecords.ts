import { join } from "node:path";

import { settings } from "#common/settings.ts";
import { CrashOutbox, errorWords } from "#services/crash/crashOutbox.ts";
import type { SupportStore } from "#support/supportStore.ts";

/** A report that waits so long has lost the relay that should have sent it. */
const LEFT_BEHIND = 60_000;
const MOST_ERRORS = 10;

/** The support process's part in the program's crash reports: its own errors, and what nobody else sends. */
export function openCrashRecords(store: SupportStore) {
  const outbox = new CrashOutbox(join(store.dataFolder, "crashLogs/reports"));
  const host = store.isPre ? settings.crashPreAddress : settings.crashAddress;
  const service = {
    submitURL: `${host}/api/open/crash/record`,
    relayURL: settings.minidumpAddress,
  };
  let errors = 0;
  return {
    start(): void {
      outbox.deliver(service, LEFT_BEHIND).catch(() => {}); // they wait for the next time
    },
    reportError(reason: string, error: unknown): void {
      if (++errors > MOST_ERRORS) return;
      const about = { userId: store.loginId, appVersion: store.version };
      outbox.add({ process: "support", reason, ...errorWords(error), ...about }).catch(() => {});
    },
  };
}
