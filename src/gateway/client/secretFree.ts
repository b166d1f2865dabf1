const secretName = /token|secret|password|accesskey|cookie|^c$|^sign$|^responseheaders$/i;

/**
 * A value as it may stand in a log: what opens an account or a conversation is masked, in JSON text
 * within it too. `alsoSecret`: further names that are secret here.
 */
export function secretFree(value: unknown, alsoSecret: readonly string[] = []): unknown {
  if (Array.isArray(value)) return value.map((item) => secretFree(item, alsoSecret));
  if (typeof value === "string") {
    if (!/^\s*[[{]/.test(value)) return value;
    try {
      return JSON.stringify(secretFree(JSON.parse(value), alsoSecret));
    } catch {
      return value;
    }
  }
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [
      name,
      secretName.test(name) || alsoSecret.includes(name) ? "***" : secretFree(member, alsoSecret),
    ]),
  );
}
