/** The window that a handle from main stands for; 0, which no window has, for anything else. */
export function windowOf(handle: unknown): number {
  return typeof handle === "number" ? handle : 0;
}
