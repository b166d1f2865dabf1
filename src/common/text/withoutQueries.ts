/** A text as a log may show it: what an address says after its "?" may be a login or a signature. */
export function withoutQueries(text: string): string {
  return text.replaceAll(/(\b[a-z][\w+.-]*:\/\/[^\s"?]*)\?[^\s"]*/gi, "$1?…");
}
