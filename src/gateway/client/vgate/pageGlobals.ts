/** What this library publishes in a page, and what others may have put there before it. */
export interface PageLibraries {
  /** The gateway library or, once it is installed, the bridge object in front of it. */
  vgate?: unknown;
  /** The web login library; only in pages that asked whether somebody is signed in. */
  login?: {
    goLogin(): void;
    goLoginAsync(): Promise<unknown>;
  };
  /** A phone app's container. */
  zephrin?: {
    call(
      plugin: string,
      method: string,
      payload: unknown,
      success: (answer: unknown) => void,
      failure: (answer: unknown) => void,
      timeout?: number,
    ): void;
  };
}

interface PageGlobals {
  lib?: PageLibraries;
  ctrl?: object;
  /** The payment app's container. */
  ZelpayJSBridge?: {
    call(api: string, payload: unknown, callback: (answer: unknown) => void): void;
  };
  /** Signs an address; from the maker's security script. */
  etSign?: (address: string) => string;
  etReady?: () => void;
}

export const pageGlobals = globalThis as PageGlobals;
