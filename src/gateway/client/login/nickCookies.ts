import { decodeUriText } from "#common/text.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";

/** The account's name in a page's cookie text, safe to be put into a page; empty when nobody's. */
export function nickIn(cookieText: string): string {
  const value = (name: string) => {
    const found = new RegExp(`(?:^|;\\s*)${name}=([^;]*)`).exec(cookieText)?.[1];
    return found === "null" ? undefined : found;
  };
  const nick =
    percentDecoded(value(LoginCookie.NICK)) ??
    unescaped(value(LoginCookie.ESCAPED_NICK) ?? value(LoginCookie.OTHER_ESCAPED_NICK)) ??
    percentDecoded(value(LoginCookie.SUB_ACCOUNT_NICK)) ??
    "";
  return nick.replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

const percentDecoded = (value: string | undefined) => value && decodeUriText(value);

function unescaped(value: string | undefined): string | undefined {
  return value?.replace(/\\u([0-9a-f]{4})/gi, (_, code: string) =>
    String.fromCharCode(parseInt(code, 16)),
  );
}
