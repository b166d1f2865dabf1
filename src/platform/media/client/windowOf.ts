/**
 * The window that a handle stands for. Main hands handles out as bytes, the lowest first, as it
 * would the operating system's.
 */
export function windowOf(handle: unknown): number {
  if (typeof handle === "number") return handle;
  if (!(handle instanceof Uint8Array)) return 0;
  return handle.reduce((sum, byte, place) => sum + byte * 256 ** place, 0);
}
