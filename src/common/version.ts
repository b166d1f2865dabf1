/** Versions compare as texts in which runs of digits count by their value: 1.10.0 is after 1.9.0. */
const { compare } = new Intl.Collator("en", { numeric: true });

export const versionGte = (a: string, b: string) => compare(a, b) >= 0;
export const versionGreater = (a: string, b: string) => compare(a, b) > 0;
export const versionLt = (a: string, b: string) => compare(a, b) < 0;

/** Both bounds belong to the range; without any the answer is `expect`. */
export function isVersionInRange(
  version: string,
  range: { minVersion?: string | undefined; maxVersion?: string | undefined; expect?: boolean },
): boolean {
  const { minVersion = "", maxVersion = "", expect = false } = range;
  if (!minVersion && !maxVersion) return expect;
  return versionGte(version, minVersion) && (!maxVersion || versionGte(maxVersion, version));
}
