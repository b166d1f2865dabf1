/*
 * Opens the program's stores through the given file opener, so the caller decides where content
 * lives. Each store pairs an opened file with its rows in the table, and the store's name ties the
 * two together and fixes the value types.
 */
import { storedValues, type StoreName, type ValuesOf } from "#common/storedValues.ts";
import type { OpenStoreFile, StoreContent } from "#common/storeFile.ts";
import { LocalStore, NamedStore } from "#common/stores.ts";

/** Every store of the program, by the table of what is stored. */
export function openStores(open: OpenStoreFile) {
  // No defaults reach the file or the store here, unlike in `named`.
  const local = <Name extends StoreName>(name: Name) =>
    new LocalStore<ValuesOf<Name>>(open(name), storedValues[name], {});
  const named = <Name extends StoreName>(name: Name) => {
    // The file and the store get the same defaults object, so the two agree on absent values.
    const defaults = defaultsOf(name);
    return new NamedStore<ValuesOf<Name>>(open(name, defaults), storedValues[name], defaults);
  };

  return {
    /** The default store: settings, cross-window state, what the service has said. */
    localStore: local("config"),
    downloaderStore: local("downloader"),
    tempFileStore: local("tempFile"),
    shortcutStore: local("shortcut"),

    windowConfigStore: named("windowConfig"),
    featureSwitchStore: named("feature-switch"),
    beforeLiveDetectStore: named("before-live-detect"),
    duringLiveDetectStore: named("during-live-detect"),
    afterLiveReviewStore: named("after-live-review"),
    lastAnswersStore: named("last-answers"),
    commodityStore: named("commodity"),
    userGuideStore: named("user-guide"),
    liveCopilotStore: named("live-copilot"),
    configLocalStore: named("configLocal"),
    oqmConfigStore: named("oqm-config"),
    rapidModeStore: named("rapid-mode"),
    sdkConfigStore: named("sdk-config"),
    stateMarkStore: named("state-mark"),
    sourceEditStore: named("source-edit"),
  };
}

export type Stores = ReturnType<typeof openStores>;

/**
 * Rows without a fallback yield no key at all. As a const, this is set only once the module has
 * been evaluated, so openStores must not run earlier.
 */
const defaultsOf = (name: StoreName): StoreContent =>
  Object.fromEntries(
    Object.entries(storedValues[name]).flatMap(([key, row]) =>
      "fallback" in row ? [[key, row.fallback]] : [],
    ),
  );
