import { isPlainObject, mapValues } from "lodash-es";

import { textOf } from "#common/text.ts";

/** Deep copies of plain data in another form. */

type Members = Record<string, unknown>;
const isObject = (value: unknown): value is Members => typeof value === "object" && value !== null;

/** Every leaf as its text; null becomes "null". */
export function deepStringify(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(deepStringify);
  if (isPlainObject(value)) return mapValues(value as Members, deepStringify);
  return value === null || value === undefined ? `${value}` : textOf(value);
}

/**
 * Texts that are numbers become numbers, except under the kept keys. Digits beyond what a number
 * holds stay a text, or an id would turn into another one.
 */
export function parseNumericStrings(value: unknown, keep: readonly string[] = []): unknown {
  if (!isObject(value)) return value;
  const parse = (member: unknown): unknown => {
    if (typeof member !== "string") return parseNumericStrings(member, keep);
    if (/^\d+$/.test(member)) return Number.isSafeInteger(+member) ? +member : member;
    return /^\d*\.\d+$/.test(member) ? +member : member;
  };
  if (Array.isArray(value)) return value.map(parse);
  return mapValues(value, (member, key) => (keep.includes(key) ? member : parse(member)));
}

/** The live message channel; it belongs to one page. */
const NEVER_COPIED = "beamMsgInstance";

/** A copy fit for another window: plain objects all through, lists too, without functions. */
export function deepCopyPlain(value: unknown): unknown {
  if (!isObject(value)) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key, member]) => key !== NEVER_COPIED && typeof member !== "function")
      .map(([key, member]) => [key, deepCopyPlain(member)]),
  );
}
