import type { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { MediaEvent } from "#platform/media/protocol.ts";

/** One delivery: a JSON text of a list of `{callbackType, uuid, callbackInfo}`. */
export type GlobalCallback = (deliveries: string) => void;

/**
 * Callers name each callback by a key of their own. Everything goes to the one global callback, which
 * finds the functions: once for each event and owner, however many keys were given for it.
 */
export class Callbacks {
  #global: GlobalCallback | undefined;
  readonly #keys = new Map<string, Set<string>>();
  #waiting: { callbackType: string; uuid: Uuid; callbackInfo: unknown }[] = [];

  setGlobal(callback: GlobalCallback): void {
    this.#global = callback;
  }

  register(type: NativeCallbackType, owner: Uuid, key: string): void {
    const name = nameOf(type, owner);
    this.#keys.set(name, (this.#keys.get(name) ?? new Set()).add(key));
  }

  remove(key: string): void {
    for (const keys of this.#keys.values()) keys.delete(key);
  }

  /** Delivered when the page's running code has come to its end, together with others. */
  deliver({ type, owner, info }: MediaEvent): void {
    const [key] = this.#keys.get(nameOf(type, owner)) ?? [];
    if (key === undefined) return;
    if (this.#waiting.length === 0) queueMicrotask(() => this.#send());
    const callbackInfo =
      typeof info === "string" || typeof info === "number" ? info : JSON.stringify(info);
    this.#waiting.push({ callbackType: key, uuid: owner, callbackInfo });
  }

  #send(): void {
    const deliveries = this.#waiting;
    this.#waiting = [];
    this.#global?.(JSON.stringify(deliveries));
  }
}

function nameOf(type: NativeCallbackType, owner: Uuid): string {
  return `${type} ${owner}`;
}
