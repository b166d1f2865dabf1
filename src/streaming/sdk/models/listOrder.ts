/** A copy of the list with the element at `from` moved to `to`. */
export function moveSourceByIndex<Item>(list: readonly Item[], from: number, to: number): Item[] {
  if (!Number.isInteger(from) || !Number.isInteger(to)) throw new Error("索引必须是整数");
  if (Math.min(from, to) < 0 || Math.max(from, to) >= list.length)
    throw new RangeError("无效的索引范围");
  const [item] = list.slice(from, from + 1);
  return list.toSpliced(from, 1).toSpliced(to, 0, item as Item);
}
