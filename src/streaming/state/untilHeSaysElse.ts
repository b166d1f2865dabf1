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

const lastSaid = () => `${hisLive() ?? ""} ${running().word.number}`;

/** Another one, about which the service is still asked. */
let chosen: string | undefined;

/** The live that he has chosen last. */
export const hisLive = (): string | undefined => chosen ?? localStore.get(StoreKey.CURRENT_LIVE_ID);

/** His choice counts from the moment in which he makes it. `enter` makes that live the current one, if it may be. */
export async function choosing<Outcome>(
  liveId: string,
  enter: () => Promise<Outcome>,
): Promise<Outcome> {
  chosen = liveId;
  try {
    return await enter();
  } finally {
    if (chosen === liveId) chosen = undefined;
  }
}
