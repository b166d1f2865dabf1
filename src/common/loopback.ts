/** Both are `localhost`: whoever listens at one of them can answer in the name of the other. */
export const LOOPBACK = ["127.0.0.1", "::1"] as const;

/** Why nobody can listen there: the machine lacks the address. */
export function isAddressAbsent(error: unknown): boolean {
  const { code } = error as { code?: string };
  return code === "EADDRNOTAVAIL" || code === "EAFNOSUPPORT";
}
