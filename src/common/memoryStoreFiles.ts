/*
 * Keeps content and listeners by store name, so that two openings of one name see each other's
 * changes.
 */
import { applyOperations, type OpenStoreFile, type StoreContent } from "#common/storeFile.ts";

/** Store files that live in memory only, for tests. */
export function memoryStoreFiles(contents: Record<string, StoreContent> = {}): OpenStoreFile {
  const watchers = new Map<string, Set<(after: StoreContent, before: StoreContent) => void>>();
  return (name, defaults = {}) => {
    const listeners = watchers.get(name) ?? new Set();
    watchers.set(name, listeners);
    // This writes into the caller's record; values already there win over the defaults.
    contents[name] = { ...defaults, ...contents[name] };
    return {
      read: () => contents[name]!,
      change(operations) {
        const before = contents[name]!;
        const after = applyOperations(before, operations);
        // Stored before the listeners run, so one that calls read gets the new content.
        contents[name] = after;
        for (const listener of listeners) listener(after, before);
      },
      watch(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
    };
  };
}
