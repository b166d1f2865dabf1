import { memoryStoreFiles } from "#common/stores/memoryStoreFiles.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { LocalStore } from "#common/stores/stores.ts";
import type { SupportStore } from "#support/supportStore.ts";
import { createExperienceTracker, type ExperienceTracker } from "#telemetry/experienceTracker.ts";

/** Tells the service what the support process has seen, in the name of who is signed in. */
export function openSupportTracker(
  support: SupportStore,
): Pick<ExperienceTracker, "sendEvent"> & { identityChanged(): void } {
  // the tracker reads the program's default store, which only the main process has
  const store = new LocalStore(memoryStoreFiles()("support"));
  const open = () => {
    store.setList([
      { key: StoreKey.LIVE_ANCHOR_ENV, value: support.isPre ? "pre" : "online" },
      { key: StoreKey.APP_VERSION, value: support.version },
      { key: StoreKey.HOT_STREAM_IS_MAIN_STR, value: support.isMainStream },
      { key: StoreKey.LOGIN_ID, value: support.loginId },
      { key: StoreKey.LOGIN_NAME, value: support.loginName },
    ]);
    return createExperienceTracker(store);
  };
  let tracker = open();
  return {
    sendEvent: (name, fields) => tracker.sendEvent(name, fields),
    identityChanged() {
      tracker = open();
    },
  };
}
