import { escapeRegExp } from "lodash-es";

export const isHttpUrl = (text: string) => /^https?:\/\//.test(text);

/** Where a media source can take a stream from. */
export const isStreamUrl = (text: string) => /^(rtmp|ftp|rtsp|sftp):\/\//i.test(text);

/** Whether a dotted IPv4 address stands anywhere in the text. */
export function isIPv4(text: string): boolean {
  return /\b(?:(?:25[0-5]|2[0-4]\d|1?\d?\d)(?:\.(?!$)|\b)){4}\b/.test(text);
}

/** The address with that query value; one without the key stays as it is. */
export function replaceQueryParam(url: string, key: string, value: string): string {
  const member = new RegExp(`(^|[?&#])(${escapeRegExp(key)})=[^&]*`, "gi");
  return url.replace(member, (_, before: string) => `${before}${key}=${value}`);
}

/** Where our page server hands out the worker script of the page cache, for the whole site. */
export function serviceWorkerAddress(assetPath: string): string {
  const query = new URLSearchParams({ url: assetPath, scope: "/" });
  return `${location.origin}/transfer/service-worker?${query}`;
}
