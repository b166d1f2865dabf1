import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";

/** The service environments, as `LIVE_ANCHOR_ENV` holds them. */
export const ServiceEnvironment = {
  ONLINE: "online",
  PRE: "pre",
} as const;
export type ServiceEnvironment = (typeof ServiceEnvironment)[keyof typeof ServiceEnvironment];

export function isPreEnvironment(localStore: LocalStore): boolean {
  return localStore.get(StoreKey.LIVE_ANCHOR_ENV) === ServiceEnvironment.PRE;
}
