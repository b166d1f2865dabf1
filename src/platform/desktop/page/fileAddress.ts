/** An address under which our own pages can show a local file. */
export function fileAddress(path: string): string {
  return `/__file${path.split("/").map(encodeURIComponent).join("/")}`;
}
