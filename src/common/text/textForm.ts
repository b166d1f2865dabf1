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
