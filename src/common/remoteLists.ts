import { textOf } from "#common/text.ts";

/** Lists of the remote configuration, as they come. */

/** Whether one of the ids is listed, as a number or as a text. */
export function holdsId(list: unknown, ...ids: readonly string[]): boolean {
  if (!Array.isArray(list)) return false;
  const listed = new Set(list.map(textOf));
  return ids.some((id) => id !== "" && listed.has(id));
}

/** Whether a device is listed by a part of its name. */
export function holdsPartOf(list: unknown, name: string): boolean {
  if (!Array.isArray(list)) return false;
  const parts = list.map((entry) => textOf(entry).toLowerCase()).filter((part) => part !== "");
  return parts.some((part) => name.toLowerCase().includes(part));
}

export interface Range {
  readonly min: number | string;
  readonly max: number | string;
}

/** Both ends belong to it; nothing lies in a missing range. */
export function isWithin(range: Range | undefined, value: number): boolean {
  return range !== undefined && Number(range.min) <= value && value <= Number(range.max);
}
