import { VgateChannel } from "#common/mainChannels.ts";
import { shell } from "#platform/desktop/page/shell.ts";

/** A cookie as main's store gives it. */
export interface SessionCookie {
  name: string;
  value: string;
  domain?: string;
  path?: string;
  secure?: boolean;
  httpOnly?: boolean;
  /** Seconds since 1970; absent for a cookie that ends with the browser. */
  expirationDate?: number;
}

export interface UrlFilter {
  urls: string[];
}

interface HostSync {
  sendSync(channel: string, ...args: unknown[]): unknown;
}

/** How the page reaches main: by the page's global `vgateHostSync`, or by its own line. */
export const InstanceMode = { PageGlobal: "PageGlobal", Remote: "Remote" } as const;
export type InstanceMode = (typeof InstanceMode)[keyof typeof InstanceMode];

const line: HostSync = { sendSync: (channel, ...args) => shell.callSync(channel, ...args) };
const globals = globalThis as { vgateHostSync?: HostSync };

const ways: Record<InstanceMode, () => HostSync> = {
  PageGlobal: () => (globals.vgateHostSync ??= line),
  Remote: () => line,
};

/** Main's cookies; the page waits for each answer. */
export type CookieApi = ReturnType<typeof createCookieApi>;

function createCookieApi(way: HostSync) {
  const operation =
    (channel: VgateChannel) =>
    (name: "get" | "set", ...args: unknown[]) =>
      way.sendSync(channel, name, ...args);
  const current = operation(VgateChannel.CurrentSessionCookiesOpr);
  const standard = operation(VgateChannel.DefaultSessionCookiesOpr);
  return {
    currentSessionCookiesOpr: current,
    currentSessionCookiesGet: (filter: UrlFilter) => current("get", filter) as SessionCookie[],
    currentSessionCookiesSet: (cookie: SessionCookie) => current("set", cookie),
    defaultSessionCookiesOpr: standard,
    defaultSessionCookiesGet: (filter: UrlFilter) => standard("get", filter) as SessionCookie[],
    defaultSessionCookiesSet: (cookie: SessionCookie) => standard("set", cookie),
    /** The only one that a page need not wait for. */
    addRequestOriginHeader: (filter: UrlFilter, originHost: string) =>
      shell.call(VgateChannel.AddRequestOriginHeader, filter, originHost),
  };
}

const instances = new Map<InstanceMode, CookieApi>();

export function getInstance(mode: InstanceMode): CookieApi {
  if (!Object.hasOwn(ways, mode))
    throw new Error(`[VgateHostBridge] getInstance type error: ${mode}`);
  const known = instances.get(mode) ?? createCookieApi(ways[mode]());
  instances.set(mode, known);
  return known;
}
