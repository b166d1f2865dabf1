import { decodeUriText } from "#common/text.ts";

/** Cookies as a page's script sees them: one text to read, one cookie at a time to write. */

export interface CookieAttributes {
  domain?: string | undefined;
  path?: string | undefined;
  secure?: boolean | undefined;
  httpOnly?: boolean | undefined;
  sameSite?: string | undefined;
  expires?: Date | undefined;
}

/** The decoded value of the first cookie of that name in the text. */
export function cookieIn(text: string, name: string): string | undefined {
  const start = `${name}=`;
  const found = text.split(/;\s*/).find((cookie) => cookie.startsWith(start));
  return found === undefined ? undefined : decodeUriText(found.slice(start.length));
}

export function readCookie(name: string): string | undefined {
  return cookieIn(document.cookie, name);
}

export function writeCookie(name: string, value: string, attributes: CookieAttributes = {}): void {
  // oxlint-disable-next-line unicorn/no-document-cookie -- the cookie bridge listens at this door
  document.cookie = cookieText(name, value, attributes);
}

/** Erases it for the domain and for the sub-domain beneath it. */
export function eraseCookie(name: string, domain: string, subDomain: string): void {
  const expires = new Date(Date.now() - 86_400_000);
  writeCookie(name, "", { domain: `.${domain}`, path: "/", expires });
  writeCookie(name, "", { domain: `.${subDomain}.${domain}`, path: "/", expires });
}

export function cookieText(name: string, value: string, attributes: CookieAttributes): string {
  const { domain, path, secure, httpOnly, sameSite, expires } = attributes;
  return [
    `${escaped(name, /[^\w\-.!~*'+#$&^|`]/gu)}=${escaped(value, /[^\w\-.!~*'()+#$&/:<=>?@[\]^{|}`]/gu)}`,
    domain && `domain=${domain}`,
    path && `path=${path}`,
    expires && `expires=${expires.toUTCString()}`,
    secure && "secure",
    httpOnly && "HttpOnly",
    sameSite && `Samesite=${sameSite}`,
  ]
    .filter(Boolean)
    .join(";");
}

function escaped(text: string, reserved: RegExp): string {
  return text.replace(reserved, (character) =>
    encodeURIComponent(character).replace(
      /[()]/g,
      (bracket) => `%${bracket.charCodeAt(0).toString(16)}`,
    ),
  );
}
