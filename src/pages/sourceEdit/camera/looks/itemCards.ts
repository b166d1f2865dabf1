import type { BeautyItem } from "#common/looks.ts";
import { isDegraded } from "#pages/sourceEdit/camera/looks/beautyTable.ts";
import { isInUse, isOn } from "#pages/sourceEdit/camera/looks/filterValues.ts";
import type { PictureCard } from "#renderer/ui/PictureChoice.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** Items of face or body, to be chosen by their pictures. */
export function itemCards(filter: FilterRecord, items: readonly BeautyItem[]): PictureCard[] {
  return items.map(({ propertyName, label, image, checked }) => ({
    key: propertyName,
    title: label,
    picture: image,
    checked,
    isUsed: isInUse(filter, propertyName),
  }));
}

/** What makes the filter forget its values: flags that turn over, or a number that counts up. */
export function resetOf(filter: FilterRecord, count: string, flags: readonly string[]) {
  if (isDegraded()) return { [count]: Number(filter.setting[count] ?? 0) + 1 };
  return Object.fromEntries(flags.map((flag) => [flag, !isOn(filter, flag)]));
}
