/**
 * Look-ups that hold for every table of named values: from a value back to its name, and whether
 * something is one of the values. Both take values from outside as they come.
 */
type Table = Readonly<Record<string, number | string>>;

/** The name of a value; none for a value that the table lacks. */
export function nameOf<T extends Table>(table: T, value: unknown): (keyof T & string) | undefined {
  return Object.keys(table).find((name) => table[name] === value);
}

export function isValueOf<T extends Table>(table: T, value: unknown): value is T[keyof T] {
  return nameOf(table, value) !== undefined;
}
