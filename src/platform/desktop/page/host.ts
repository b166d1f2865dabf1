import type { OpenStoreFile } from "#common/storeFile.ts";

/**
 * A page's line to the main process. Messages arrive in the order in which they were sent, blocking
 * calls included. Arguments and answers are plain JSON values, byte arrays, dates and big integers.
 */
export interface Host {
  /** One way. */
  post(channel: string, ...args: unknown[]): void;
  /** Completes with the handler's answer or fails with its error's message. */
  call(channel: string, ...args: unknown[]): Promise<unknown>;
  /** The page waits. Only where the value is needed at once; what is read often is mirrored. */
  callSync(channel: string, ...args: unknown[]): unknown;
  /** Returns what ends the listening. */
  on(channel: string, listener: (...args: unknown[]) => void): () => void;
  /** The store files, mirrored: a read costs nothing. */
  openStore: OpenStoreFile;
}

declare global {
  // oxlint-disable-next-line no-var -- the bridge makes it before the page's first script
  var workbenchHost: Host;
}

/** Component tests put their own `workbenchHost` there first. */
export const host: Host = globalThis.workbenchHost;
