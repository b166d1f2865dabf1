import { DropPosition } from "#common/sceneEditing.ts";

/** A row of a list as it stands on the screen. */
export interface RowPlace {
  id: string;
  top: number;
  height: number;
}

export interface DropPlace {
  overId: string;
  position: DropPosition;
}

/** So far beyond its ends a list takes what is dropped to its very top or bottom, out of any group. */
const BEYOND = 30;

/** Where something goes that is let go at that height; nothing in an empty list. */
export function dropPlace(rows: readonly RowPlace[], y: number): DropPlace | undefined {
  const first = rows[0];
  const last = rows.at(-1);
  if (!first || !last) return undefined;
  if (y < first.top - BEYOND) return { overId: first.id, position: DropPosition.MORE_RANGE_TOP };
  if (y > last.top + last.height + BEYOND)
    return { overId: last.id, position: DropPosition.MORE_RANGE_BOTTOM };
  const over = rows.findLast(({ top }) => top <= y) ?? first;
  const isUpperHalf = y < over.top + over.height / 2;
  return { overId: over.id, position: isUpperHalf ? DropPosition.TOP : DropPosition.BOTTOM };
}
