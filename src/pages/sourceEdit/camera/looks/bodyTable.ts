import { type BeautyItem, BODY_BEAUTY_ITEMS } from "#common/looks.ts";
import { isDegraded } from "#pages/sourceEdit/camera/looks/beautyTable.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** One way to do what an item does. */
export interface BodyChoice {
  readonly label?: string;
  readonly propertyName: string;
  readonly image: string;
  readonly docLink?: string;
}

export interface BodyEntry {
  readonly data: BeautyItem;
  readonly children: readonly BodyChoice[];
}

/** The filter's own name for the strength of one way. */
export const choiceProperty = (item: string, choice: string) =>
  `isOpenBeautyBody_${item}_${choice}`;

/** What the service offers and the filter has, else the built-in items. */
export function bodyTable(configured: unknown, filter: FilterRecord): readonly BodyEntry[] {
  const entries = Object.values((configured ?? {}) as Readonly<Record<string, BodyEntry>>);
  if (entries.length === 0 || isDegraded()) return BODY_BEAUTY_ITEMS;
  const has = (wanted: string) => filter.property.some(({ name }) => name === wanted);
  return entries
    .filter(({ data }) => has(data.propertyName))
    .map(({ data, children }) => ({
      data,
      children: children.filter(
        ({ propertyName }) =>
          has(propertyName) || has(choiceProperty(data.propertyName, propertyName)),
      ),
    }));
}
