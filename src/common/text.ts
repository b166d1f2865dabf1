/** The text form of any value; nothing, null or missing, is the empty text. */
export function textOf(value: unknown): string {
  // oxlint-disable-next-line typescript/no-base-to-string -- an object's general text is what is meant
  return value === null || value === undefined ? "" : String(value);
}

/** Stored and remote flags are read as `isSameString(value, true)`: both true and "true" are on. */
export function isSameString(a: unknown, b: unknown): boolean {
  return textOf(a) === textOf(b);
}

/** Reads a text of the remote configuration that stands for yes or no. */
export function isTrueText(value: unknown): boolean {
  return /^(true|yes|y|on|1)$/i.test(textOf(value).trim());
}

export type Fields = Readonly<Record<string, unknown>>;

/** Any message or answer as a record; what is no object has no fields. */
export function fieldsOf(value: unknown): Fields {
  return typeof value === "object" && value !== null ? (value as Fields) : {};
}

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

/** The service sends texts URI-encoded, or plain ones in which "%" stands for itself. */
export function decodeUriText(text: unknown): string {
  try {
    return decodeURIComponent(textOf(text));
  } catch {
    return textOf(text);
  }
}

/** A text as a log may show it: what an address says after its "?" may be a login or a signature. */
export function withoutQueries(text: string): string {
  return text.replaceAll(/(\b[a-z][\w+.-]*:\/\/[^\s"?]*)\?[^\s"]*/gi, "$1?…");
}
