/** A copy of the list with the element at `from` moved to `to`. */
export function moveSourceByIndex<Item>(list: readonly Item[], from: number, to: number): Item[] {
  if (!Number.isInteger(from) || !Number.isInteger(to)) throw new Error("索引必须是整数");
  if (Math.min(from, to) < 0 || Math.max(from, to) >= list.length)
    throw new RangeError("无效的索引范围");
  const [item] = list.slice(from, from + 1);
  return list.toSpliced(from, 1).toSpliced(to, 0, item as Item);
}

/** A copy of the list with one element directly above (`isTop`) or below another. */
export function placedBeside<Item>(
  list: readonly Item[],
  active: number,
  over: number,
  isTop: boolean,
): Item[] {
  if (active === over) return [...list];
  // the element leaves a gap, so places behind it move up by one
  const place = over - (active < over ? 1 : 0) + (isTop ? 0 : 1);
  return moveSourceByIndex(list, active, place);
}
