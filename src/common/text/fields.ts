export type Fields = Readonly<Record<string, unknown>>;

/** Any message or answer as a record; what is no object has no fields. */
export function fieldsOf(value: unknown): Fields {
  return typeof value === "object" && value !== null ? (value as Fields) : {};
}
