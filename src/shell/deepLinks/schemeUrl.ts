/** Links of the scheme "ovpclive", with which pages of the service reach the program. */
export const SCHEME = "ovpclive";

export interface SchemeUrl {
  scheme: string;
  path: string;
  queryParams: Readonly<Record<string, string>>;
}

/** A value that is not percent-encoded rightly fails. */
export function parseSchemeUrl(url: string): SchemeUrl {
  const [scheme = "", rest = ""] = url.split("://");
  const [path, query] = splitOnce(rest, "?");
  const pairs = query.split("&").map((pair) => pair.split("="));
  return {
    scheme,
    path: path.replaceAll(/^\/+|\/+$/g, ""),
    queryParams: Object.fromEntries(
      pairs.flatMap(([key, value, ...more]) =>
        key === undefined || value === undefined || more.length > 0
          ? []
          : [[key, decodeURIComponent(value)] as const],
      ),
    ),
  };
}

/** A command line as a log may show it: the values in a link are logins. */
export function withoutLinkValues(commandLine: readonly string[]): string[] {
  return commandLine.map((part) => part.replace(/^(\w+:\/\/[^?]*)\?.*$/s, "$1?…"));
}

function splitOnce(text: string, separator: string): [string, string] {
  const at = text.indexOf(separator);
  return at < 0 ? [text, ""] : [text.slice(0, at), text.slice(at + 1)];
}
