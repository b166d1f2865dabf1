import { SceneOrderMove } from "#common/sceneEditing.ts";
import type { Item, Uuid } from "#platform/media/programme/programme.ts";

/**
 * The order of a scene's layers: lists of items with the top layer first, groups one level deep.
 * Each function answers with the new list, or nothing when the move cannot be made.
 */
type Items = readonly Item[];

export interface Move {
  source: Uuid;
  /** The item beside which, or the group into which it goes; empty for top and bottom. */
  over: Uuid;
  order: SceneOrderMove;
}

export function moved(items: Items, { source, over, order }: Move): Items | undefined {
  const taken = without(items, source);
  if (!taken) return undefined;
  const { item, rest } = taken;
  if (order === SceneOrderMove.ORDER_MOVE_TOP) return [item, ...rest];
  if (order === SceneOrderMove.ORDER_MOVE_BOTTOM) return [...rest, item];
  if (source === over) return undefined;

  const intoGroup =
    order === SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP ||
    order === SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_BOTTOM;
  if (intoGroup) {
    const group = rest.find((other) => other.source === over);
    if (!group?.members || item.members) return undefined;
    const members =
      order === SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP
        ? [item, ...group.members]
        : [...group.members, item];
    return replaced(rest, group, [{ ...group, members }]);
  }

  const below = order === SceneOrderMove.ORDER_MOVE_DOWN;
  const holder = rest.find((group) => group.members?.some((member) => member.source === over));
  if (!holder?.members) return beside(rest, item, over, below);
  if (item.members) return undefined;
  const members = beside(holder.members, item, over, below);
  return members && replaced(rest, holder, [{ ...holder, members }]);
}

/** The list without that source, in a group or not, and the item taken out. */
export function without(items: Items, source: Uuid): { item: Item; rest: Items } | undefined {
  const item = items.find((other) => other.source === source);
  if (item) return { item, rest: items.filter((other) => other !== item) };
  for (const group of items) {
    const member = group.members?.find((other) => other.source === source);
    if (!member) continue;
    const members = group.members?.filter((other) => other !== member) ?? [];
    return { item: member, rest: replaced(items, group, [{ ...group, members }]) };
  }
  return undefined;
}

/** A group's members take its place. */
export function disbanded(items: Items, group: Uuid): Items | undefined {
  const item = items.find((other) => other.source === group);
  return item?.members && replaced(items, item, item.members);
}

/** The list with that source's item changed, in a group or not. */
export function changed(
  items: Items,
  source: Uuid,
  change: (item: Item) => Item,
): Items | undefined {
  let found = false;
  const visit = (item: Item): Item => {
    if (item.source === source) {
      found = true;
      return change(item);
    }
    if (!item.members?.some((member) => member.source === source)) return item;
    return { ...item, members: item.members.map(visit) };
  };
  const result = items.map(visit);
  return found ? result : undefined;
}

function beside(items: Items, item: Item, over: Uuid, below: boolean): Items | undefined {
  const at = items.findIndex((other) => other.source === over);
  return at < 0 ? undefined : items.toSpliced(below ? at + 1 : at, 0, item);
}

function replaced(items: Items, old: Item, by: Items): Items {
  return items.flatMap((item) => (item === old ? by : [item]));
}
