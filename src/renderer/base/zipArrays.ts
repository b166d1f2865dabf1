/**
 * One column for each index up to the longest list, null where a list has ended. With
 * `getUniqueKey` an element is left out of a column that has its key already.
 */
export function zipArrays<Item>(
  lists: readonly (readonly Item[])[],
  options: {
    keepNull?: boolean;
    getUniqueKey?: (item: Item, index: number, list: readonly Item[]) => unknown;
  } = {},
): (Item | null)[][] {
  const { keepNull = true, getUniqueKey } = options;
  const length = Math.max(0, ...lists.map((list) => list.length));
  return Array.from({ length }, (_, index) => {
    const seen = new Set<unknown>();
    const column: (Item | null)[] = [];
    for (const list of lists) {
      const item = list[index] ?? null;
      const key = item === null ? undefined : getUniqueKey?.(item, index, list);
      if (key && seen.has(key)) continue;
      seen.add(key);
      if (item !== null || keepNull) column.push(item);
    }
    return column;
  });
}
