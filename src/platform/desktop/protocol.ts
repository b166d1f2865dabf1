import type { StoreContent, StoreOperation } from "#common/storeFile.ts";

/** The function through which a page's messages leave it; `shell.ts` takes it out of the page. */
export const BINDING = "__workbenchLine";
/** The function that main calls in a page with a list of `ToPage`. */
export const RECEIVER = "__workbenchIn";
/** Where a served page finds the stores' content before its first script runs. */
export const FIRST_WORDS = "__workbenchStart";
/** The address at our own origin to which blocking calls are sent. */
export const CALL_PATH = "/__call";

/** The blocking call with which a page opens a store that was not open when it was served. */
export const OPEN_STORE = "desktop:open-store";

/** A change of a store file, numbered in the order in which main applied it. */
export interface StoreChange {
  seq: number;
  store: string;
  operations: readonly StoreOperation[];
  /** The page document that made it, if one did; it has applied it already. */
  document?: string;
}

/** All stores as they stand when a page is served. */
export interface StoreSnapshot {
  seq: number;
  stores: Record<string, StoreContent>;
}

/** What a page tells main, in order. */
export type FromPage =
  | { hello: string; seq: number }
  | { store: string; operations: readonly StoreOperation[] }
  | { channel: string; args: unknown[]; call?: number };

/** What main tells a page, in order. */
export type ToPage =
  | { change: StoreChange }
  | { channel: string; args: unknown[] }
  | { answerTo: number; value?: unknown; error?: string };

/** A blocking call. `sent` = messages sent before it: main answers only once those are in. */
export interface BlockingCall {
  document: string;
  sent: number;
  seq: number;
  channel: string;
  args: unknown[];
}

/** `changes`: what happened to the stores since the page's number, the call's own effects included. */
export interface BlockingAnswer {
  value?: unknown;
  error?: string;
  changes: readonly StoreChange[];
}

/** A key that a frame in the page has no use for, as its event had it. */
export interface PressedKey {
  type: string;
  key: string;
  code: string;
  keyCode: number;
  location: number;
  repeat: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  metaKey: boolean;
}

/** What lies over a page. */
export interface PageCover {
  /** It asks the host something, or has taken the page's place for a while. */
  kind: "none" | "stays" | "asks";
  /** Where in the page. */
  areas: readonly { x: number; y: number; width: number; height: number }[];
}
