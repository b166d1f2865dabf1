import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { running } from "#streaming/sdk/programme.ts";

/**
 * What the service answers is for one live and one word of the host. Call this before a request after which viewers
 * or he notice something, and what it gives after the answer: false when he has chosen another live since, has gone
 * on the air or left it, or when `isAsked` holds no more. Then the answer is dropped.
 */
export function untilHeSaysElse(isAsked: () => boolean = () => true): () => boolean {
  const asked = lastSaid();
  return () => lastSaid() === asked && isAsked();
}

const lastSaid = () => `${localStore.get(StoreKey.CURRENT_LIVE_ID) ?? ""} ${running().word.number}`;
