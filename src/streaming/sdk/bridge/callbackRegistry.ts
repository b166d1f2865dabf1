import { isSameString } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** A key names the object that a callback belongs to, the callback's type, and what a caller adds. */
export interface CallbackKey {
  readonly key: string;
  readonly type: string;
  readonly uuid: string;
}

// oxlint-disable-next-line typescript/no-explicit-any -- each callback type has its own payload
export type Callback = (...args: any[]) => void;

export interface CallbackOptions {
  readonly key?: string;
  /** Heard once, then forgotten. */
  readonly autoRelease?: boolean;
  /** Default true: a function registered earlier under the same key is replaced. */
  readonly canOverride?: boolean;
}

interface Delivery {
  readonly callbackType?: string;
  readonly uuid?: string;
  readonly callbackInfo?: unknown;
}

const UUID_MARK = "NativeUuid_";
const TYPE_MARK = "NativeType_";
const LAYOUT = new RegExp(`^${UUID_MARK}\\{(.*?)\\}_${TYPE_MARK}\\{(.*?)\\}_(.*)$`, "s");

/**
 * The functions that the engine calls back. Everything comes through one global callback, which names
 * a key; all functions of the same type and owner hear of it, whatever the rest of their keys.
 */
class NativeCallbackRegistry {
  readonly #functions = new Map<string, Callback>();
  /** Makes the engine forget keys; there once it has started. */
  removeNativeCallbackFunc: ((keys: { key: string; uuid: string }[]) => void) | undefined;

  generateKey(key = "", type: number | string = "", uuid = ""): string {
    return `${UUID_MARK}{${uuid}}_${TYPE_MARK}{${type}}_${key}`;
  }

  parseKey(text: string): CallbackKey {
    const [, uuid, type, key] = LAYOUT.exec(text) ?? [];
    return { key: key ?? text, type: type ?? "", uuid: uuid ?? "" };
  }

  registerCallback(callback: Callback, options: CallbackOptions = {}): boolean {
    const { key = "", autoRelease = false, canOverride = true } = options;
    if (!canOverride && this.#functions.has(key)) {
      rendererLogger.warn(`callback ${key} already exists`);
      return false;
    }
    const once: Callback = (...args) => {
      callback(...args);
      this.#functions.delete(key);
    };
    this.#functions.set(key, autoRelease ? once : callback);
    return true;
  }

  removeCallbacks(keys: readonly string[], { includeNativeCallback = false } = {}): void {
    rendererLogger.info("removeCallbacks", keys);
    const named = keys.filter((key) => key !== "");
    for (const key of named) this.#functions.delete(key);
    if (!includeNativeCallback || named.length === 0) return;
    try {
      const list = named.map((key) => ({ key, uuid: this.parseKey(key).uuid }));
      this.removeNativeCallbackFunc?.(list);
    } catch (error) {
      rendererLogger.error("removeCallbacks error: ", error);
    }
  }

  /**
   * Only of the given types, where some are given: a source and its volume control bear the same uuid,
   * and each lets go of its own.
   */
  removeCallbacksByUuid(
    uuid: string | undefined,
    includeNative = false,
    types?: readonly number[],
  ): void {
    if (!uuid) return;
    const keys = [...this.#functions.keys()].filter((text) => {
      const key = this.parseKey(text);
      return (
        isSameString(key.uuid, uuid) &&
        (types === undefined || types.some((type) => isSameString(type, key.type)))
      );
    });
    this.removeCallbacks(keys, { includeNativeCallback: includeNative });
  }

  getCallbacks(isWanted: (key: string) => boolean): Callback[] {
    return [...this.#functions].filter(([key]) => isWanted(key)).map(([, callback]) => callback);
  }

  getCallbacksByUuid(uuid: string): Callback[] {
    return this.getCallbacks((key) => isSameString(this.parseKey(key).uuid, uuid));
  }

  getCallback(key: string): Callback | undefined {
    return this.#functions.get(key);
  }

  /** Hands one delivery, a JSON text of a list, to everybody whom it concerns. */
  dispatch(text: string): void {
    const deliveries = safeJsonParse(text);
    if (!Array.isArray(deliveries)) return;
    for (const { callbackType, uuid, callbackInfo } of deliveries as Delivery[]) {
      if (!callbackType) continue;
      const { type } = this.parseKey(callbackType);
      const callbacks = this.getCallbacks((name) => {
        const key = this.parseKey(name);
        return isSameString(key.type, type) && isSameString(key.uuid, uuid);
      });
      for (const callback of callbacks) {
        try {
          callback(callbackInfo);
        } catch (error) {
          rendererLogger.error("GlobalCallback error callback: ", callbackType, error);
        }
      }
    }
  }
}

/** The page's one registry. Only the bridges use it. */
export const callbackRegistry = new NativeCallbackRegistry();
