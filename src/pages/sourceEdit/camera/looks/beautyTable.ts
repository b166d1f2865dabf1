import { FACE_BEAUTY_ITEMS, type BeautyItem } from "#common/looks.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** The beauty editor's items by group, in their order. */
export type BeautyTable = Readonly<Record<string, readonly BeautyItem[]>>;

/** Instead of the service's tables the built-in ones hold, and resets count instead of turning over. */
export const isDegraded = () => localStore.isOn(StoreKey.ENABLE_DEGRADE_DYNAMIC_FILTERS);

/** What the service offers and the filter has; without a table of the service's the built-in one. */
export function beautyTable(configured: unknown, filter: FilterRecord): BeautyTable {
  const has = ({ propertyName }: BeautyItem) =>
    filter.property.some(({ name }) => name === propertyName);
  const isConfigured = Object.keys(configured ?? {}).length > 0 && !isDegraded();
  const table = isConfigured ? (configured as BeautyTable) : FACE_BEAUTY_ITEMS;
  return Object.fromEntries(
    Object.entries(table).map(([group, items]) => [group, items.filter(has)]),
  );
}
