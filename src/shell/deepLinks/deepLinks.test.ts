/*
 * Drives `DeepLinks` with command lines as the system would hand them over, and looks at what
 * reaches a window, the cookie store and the log. `run` sets up fake surroundings whose windows
 * are event emitters in a map, so a test can open, replace or close one at will. A live session
 * passes only once a window is open and `setCan` has been called; until then its action waits in
 * the gate.
 */
import { EventEmitter } from "node:events";

import { expect, test, vi } from "vitest";

import { DeepLinkChannel } from "#common/ipcChannel.ts";
import { createLogger } from "#common/logger.ts";
import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import type { Desktop, DesktopWindow } from "#platform/desktop/main/contract.ts";
import { DeepLinks } from "#shell/deepLinks/deepLinks.ts";
import { parseSchemeUrl } from "#shell/deepLinks/schemeUrl.ts";

function run() {
  const set = vi.fn(() => Promise.resolve());
  const windows = new Map<WindowType, DesktopWindow>();
  const logged: string[] = [];
  // The log takes the lowest level, so the checks for secrets see every line that is written.
  const links = new DeepLinks({
    desktop: {
      cookies: { set },
    } as unknown as Desktop,
    localStore: openStores(memoryStoreFiles({ config: { [StoreKey.APP_START_TIME_LIVE]: 5 } }))
      .localStore,
    log: createLogger([{ level: "silly", write: (_, values) => logged.push(values.join(" ")) }]),
    findWindow: (type) => windows.get(type),
  });
  return {
    links,
    set,
    logged,
    open(type: WindowType) {
      const window = Object.assign(new EventEmitter(), { send: vi.fn(), focus: vi.fn() });
      windows.set(type, window as unknown as DesktopWindow);
      return window;
    },
    // Call it after `open`: without a window nobody listens for "closed", and the gate would stay
    // open.
    setCan: () => links.setCan("choice-live", true, windows.get(WindowType.STREAMING)),
    expectLogin: (type: WindowType, id: string) => links.expectLogin(id, windows.get(type)),
  };
}

const sent = (extend: object) => [
  DeepLinkChannel.SCHEMA_HANDLE,
  { type: "choice-live", params: { liveId: "7", token: "secret" }, extend },
];

// In the second link the text after `://` is `//open//`, and the outer slashes are cut off.
// `a%3Db` is split at `=` before it is decoded, so the token keeps its own sign; `x=1=2` falls
// into three parts and is skipped.
test.each([
  ["ovpclive://open", "open", {}],
  ["ovpclive:////open//", "open", {}],
  [
    "ovpclive://choice-live/?liveId=1&token=a%3Db&x=1=2&empty=",
    "choice-live",
    { liveId: "1", token: "a=b", empty: "" },
  ],
  ["--autotest", "", {}],
])("%s", (link, path, queryParams) => {
  expect(parseSchemeUrl(link)).toMatchObject({ path, queryParams });
});

test("a live session is chosen as soon as the workbench can do it, and no secret is logged", () => {
  const { links, open, setCan, logged } = run();
  const link = "ovpclive://choice-live?liveId=7&token=secret";
  links.handle(["node", link], true);
  links.handle(["node", "ovpclive://choice-live?liveId=8"]); // without a token
  const workbench = open(WindowType.STREAMING);
  expect(workbench.send).not.toHaveBeenCalled();
  setCan();
  links.handle(["node", link]);
  // The first link waited and carries the stored start time, 5; the later one goes out at once
  // with the time of its arrival.
  expect(workbench.send.mock.calls).toEqual([
    sent({ schemaOpenType: "OPEN_AND_AUTO", startTime: 5 }),
    sent({ schemaOpenType: "AUTO", startTime: expect.any(Number) as number }),
  ]);
  expect(logged.join()).not.toContain("secret");

  // the host signs out: the next workbench takes it
  workbench.emit("closed");
  links.handle(["node", link]);
  // The closed window can still be found in the map, so it is the shut gate that holds this link
  // back.
  expect(workbench.send).toHaveBeenCalledTimes(2);
  const next = open(WindowType.STREAMING);
  setCan();
  expect(next.send).toHaveBeenCalledOnce();
});

test("a live of another account waits for the host to sign in as that", () => {
  const { links, open, setCan } = run();
  const workbench = open(WindowType.STREAMING);
  setCan();
  links.handle(["node", "ovpclive://choice-live?liveId=7&token=secret"]);
  // The link was delivered already, but `hold` queues its action again even though the gate is
  // open. It keeps the time taken on arrival, so the next window gets the very same message.
  links.leaveForNext();
  expect(workbench.send).toHaveBeenCalledOnce();
  workbench.emit("closed");
  const next = open(WindowType.STREAMING);
  setCan();
  expect(next.send.mock.calls).toEqual(workbench.send.mock.calls);
});

test("opening another window drops what was waiting", () => {
  const { links, open } = run();
  const workbench = open(WindowType.STREAMING);
  links.handle(["node", "ovpclive://choice-live?liveId=7&token=a"]);
  links.gate.removeAllHandle();
  links.gate.setEventCan("choice-live", true);
  expect(workbench.send).not.toHaveBeenCalled();
});

test("a login's cookies are taken only for the login begun here", () => {
  const { links, set, open, expectLogin, logged } = run();
  // Encoded twice, because `parseSchemeUrl` decodes once and `#checkLogin` a second time.
  const cookies = encodeURIComponent(encodeURIComponent(JSON.stringify({ sid: "s1" })));
  const link = (uuid: string) => ["node", `ovpclive://check-login?uuid=${uuid}&cookies=${cookies}`];
  open(WindowType.LOGIN);
  open(WindowType.IFRAME_MODAL);
  // Only the login window may name an id, so this one is ignored. As none is expected yet, the
  // text "undefined" must not match the missing value either.
  expectLogin(WindowType.IFRAME_MODAL, "planted");
  links.handle(link("planted"));
  links.handle(link("undefined"));
  expectLogin(WindowType.LOGIN, "begun");
  // The id fits, but `secret` is no JSON. The parse error quotes it, which is why only the error's
  // name may be logged.
  links.handle(["node", "ovpclive://check-login?uuid=begun&cookies=secret"]);
  expect(set).not.toHaveBeenCalled();
  links.handle(link("begun"));
  expect(set).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ name: "sid", value: "s1", sameSite: "none", secure: true }),
  );
  expect(logged.join()).not.toMatch(/secret|s1/);
});
