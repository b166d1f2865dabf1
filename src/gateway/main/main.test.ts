import { EventEmitter } from "node:events";

import { expect, test, vi } from "vitest";

import type { Cookie } from "#common/cookie.ts";
import { VgateChannel } from "#common/mainChannels.ts";
import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import { applyOperations, type OpenStoreFile, type StoreContent } from "#common/storeFile.ts";
import { StoreKey } from "#common/storeKey.ts";
import { answerCookieCalls, endSession, keepLogin } from "#gateway/main/cookieBridge.ts";
import { guardLogin } from "#gateway/main/loginGuard.ts";
import type {
  Cookies,
  DesktopWindow,
  Messages,
  Requests,
  Sender,
} from "#platform/desktop/main/contract.ts";

function fakeDesktop() {
  const handlers = new Map<string, (sender: Sender, ...args: unknown[]) => unknown>();
  const cookies = Object.assign(new EventEmitter(), {
    get: vi.fn((): Promise<Partial<Cookie>[]> => Promise.resolve([{ name: "cookie2" }])),
    set: vi.fn<(cookie: Partial<Cookie>) => Promise<void>>(() => Promise.resolve()),
    remove: vi.fn(),
  });
  return {
    cookies: cookies as unknown as Cookies & typeof cookies,
    messages: {
      handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
    } as unknown as Messages,
    requests: { setRule: vi.fn(), setStock: vi.fn() } satisfies Requests,
    ask: (sender: object, channel: string, ...args: unknown[]) =>
      handlers.get(channel)?.(sender as Sender, ...args),
  };
}

const cookie = (more: Partial<Cookie>): Cookie => ({
  name: "n",
  value: "v",
  domain: ".orvlive.localhost",
  path: "/",
  secure: true,
  httpOnly: true,
  session: true,
  sameSite: "none",
  ...more,
});

test("pages get and set the marketplace's cookies, nothing else, and always get an answer", async () => {
  const { ask, cookies, ...desktop } = fakeDesktop();
  answerCookieCalls({ ...desktop, cookies }, () => {});
  const channel = VgateChannel.DefaultSessionCookiesOpr;
  const page = { window: {} };
  expect(await ask(page, channel, "get", {})).toEqual([{ name: "cookie2" }]);
  expect(await ask({}, channel, "get", {})).toEqual([]);
  expect(await ask(page, channel, "clearStorage")).toBe(false);
  await ask(page, channel, "set", cookie({ domain: "evilorvlive.localhost" }));
  expect(cookies.set).not.toHaveBeenCalled();
  await ask(page, channel, "set", cookie({}));
  expect(cookies.set).toHaveBeenCalledOnce();
  cookies.get.mockRejectedValue(new Error("gone"));
  expect(await ask(page, channel, "get", {})).toEqual([]);

  expect(ask(page, VgateChannel.AddRequestOriginHeader, {}, "live.evil.example")).toBe(false);
  expect(desktop.requests.setRule).not.toHaveBeenCalled();
});

test("the marketplace's session cookies outlive the browser, all others stay as they are; the program's end ends them", async () => {
  const { cookies } = fakeDesktop();
  const kept = cookie({ name: "kept" });
  const { localStore } = openStores(
    memoryStoreFiles({ config: { [StoreKey.LOGIN_COOKIE]: [cookie({ name: "n" }), kept] } }),
  );
  keepLogin(cookies, localStore, () => {});
  const now = Date.now() / 1000;
  cookies.emit("changed", [
    cookie({}),
    cookie({ name: "plain", secure: false, sameSite: "lax" }),
    cookie({ name: "kept", session: false, expirationDate: now }),
    cookie({ name: "foreign", domain: "notorvlive.localhost" }),
  ]);
  const written = cookies.set.mock.calls.map(([each]) => each);
  expect(written.map(({ name, sameSite }) => [name, sameSite])).toEqual([
    ["n", "none"],
    ["plain", undefined],
  ]);
  const { expirationDate = 0 } = written[0]!;
  expect(expirationDate).toBeCloseTo(now + 1_209_600, -1);

  cookies.set.mockClear();
  const lasting = { session: false, expirationDate };
  cookies.get.mockResolvedValue([
    cookie({ ...lasting }),
    cookie({ ...lasting, name: "plain", expirationDate: expirationDate + 60 }), // written again, to last
    cookie({ ...lasting, name: "kept" }),
  ]);
  await endSession(cookies, localStore);
  expect(cookies.set.mock.calls).toEqual([[cookie({ session: false, expirationDate: 1 })]]);
  expect(localStore.get(StoreKey.LOGIN_COOKIE)).toEqual([kept]);
});

test("one page asks for a new login; when it goes unanswered another may", () => {
  const { ask, messages } = fakeDesktop();
  let content: StoreContent = {};
  const open: OpenStoreFile = () => ({
    read: () => content,
    change: (operations) => {
      content = applyOperations(content, operations);
    },
    watch: () => () => {},
  });
  const { localStore } = openStores(open);
  let login: DesktopWindow | undefined;
  guardLogin(messages, localStore, () => login);
  const claim = (window: EventEmitter, isHostsWish = false) =>
    ask({ window }, VgateChannel.ClaimLogin, isHostsWish);
  const [first, second] = [new EventEmitter(), new EventEmitter()];

  expect([claim(first), claim(second), claim(first)]).toEqual([true, false, false]);
  first.emit("closed");
  expect(claim(second)).toBe(true);
  const show = vi.fn();
  login = { show } as Partial<DesktopWindow> as DesktopWindow;
  second.emit("started-loading");
  expect(localStore.isOn(StoreKey.LOGIN)).toBe(true);
  expect([claim(first), show.mock.calls.length]).toEqual([false, 0]);
  expect([claim(first, true), show.mock.calls.length]).toEqual([false, 1]);
});
