import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import type { Shell } from "#platform/desktop/page/shell.ts";

/**
 * Main's part for the tests of pages; it is in every test page before the test's own imports.
 * Stores live in memory.
 */
export interface FakeShell extends Shell {
  /** What the page sent one way, in order. */
  readonly posted: [channel: string, ...args: unknown[]][];
  /** Answers `call` and `callSync` on a channel; without it they fail. */
  answer(channel: string, handler: (...args: unknown[]) => unknown): void;
  /** Hands the page a message. */
  deliver(channel: string, ...args: unknown[]): void;
}

export const fakeShell = (globalThis.workbenchShell ??= makeFakeShell()) as FakeShell;

function makeFakeShell(): FakeShell {
  const posted: FakeShell["posted"] = [];
  const handlers = new Map<string, (...args: unknown[]) => unknown>();
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();
  const callSync: Shell["callSync"] = (channel, ...args) => {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`The test answers nothing on "${channel}".`);
    return handler(...args);
  };
  return {
    posted,
    answer: (channel, handler) => void handlers.set(channel, handler),
    deliver(channel, ...args) {
      for (const listener of listeners.get(channel) ?? []) listener(...args);
    },
    post: (...message) => void posted.push(message),
    // oxlint-disable-next-line typescript/require-await -- a failure must reject, not throw
    call: async (channel, ...args) => callSync(channel, ...args),
    callSync,
    on(channel, listener) {
      const known = listeners.get(channel) ?? new Set();
      listeners.set(channel, known.add(listener));
      return () => known.delete(listener);
    },
    openStore: memoryStoreFiles(),
  };
}
