/*
 * Drives a real `WindowManager` over the windows of a probe desktop and checks which windows
 * exist, where they stand, which go together and when the program ends. One desktop and one set of
 * stores serve the whole run, while each test gets a manager of its own. What a test writes into
 * the stores, such as the crash flag or the time of the last reload, is therefore still there for
 * the next one. `quit` only counts its calls, so a test can go on where the program would have
 * ended. The helpers wait for window events, and the tests then ask the manager or the window for
 * the outcome.
 */
import { execFile, execFileSync } from "node:child_process";
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { openStores, type Stores } from "#common/openStores.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { sharedArea } from "#platform/desktop/main/rectangles.ts";
import { WindowSide } from "#platform/desktop/main/windowSide.ts";
import { WindowManager } from "#shell/windows/windowManager.ts";

import { type ProbeDesktop, startProbeDesktop } from "../desktop/probeDesktop.ts";

/** The program's windows on a real screen, each with the same small page. */
let probe: ProbeDesktop;
let stores: Stores;
let manager: WindowManager;
const quit = vi.fn();
const nothing = () => {};

beforeAll(async () => {
  probe = await startProbeDesktop({ headless: false });
  stores = openStores(probe.stores.open);
  // In milliseconds, and short so that an end of the program shows soon: `staysOpen` waits 200,
  // four times as long, before it concludes that nothing has ended it.
  stores.localStore.set(StoreKey.PROCESS_EXIT_TIMEOUT, 50);
});
beforeEach(() => {
  // Tests expect exactly one call, so those of an earlier test must not count.
  quit.mockClear();
  manager = new WindowManager({
    desktop: probe.desktop,
    stores,
    mayShow: Promise.resolve(),
    hasStarted: nothing,
    log: { info: nothing, error: nothing },
    pageAddress: () => `${probe.origin}/`,
    userAgentSuffix: "",
    restoreLoginCookies: () => Promise.resolve(),
    sendEvent: nothing,
    warn: nothing,
    failures: {
      logError: nothing,
      logCustom: nothing,
      collectLogs: nothing,
      noteCrash: nothing,
      reportCrash: nothing,
      askForCrashReport: nothing,
    },
    exit: {
      endMedia: nothing,
      startSilentUpdate: nothing,
      closeLogs: nothing,
      stopSupportProcess: () => Promise.resolve(),
      quit,
    },
  });
});
afterEach(async () => {
  for (const window of probe.desktop.windows) window.destroy();
  // The next test's manager works on the same desktop, where a window left over would disturb
  // stacking, places and the list of open windows.
  await expect.poll(() => probe.desktop.windows.length).toBe(0);
});
afterAll(() => probe.stop());

async function open(type: WindowType, data = {}): Promise<DesktopWindow> {
  const window = manager.openWindow(type, data)!;
  // Opening may hand back a window that already stands there. It shows no second time, so waiting
  // for "show" would then hang.
  if (!window.isVisible) await once(window, "show");
  return window;
}

/** Longer than the program waits before it ends. */
async function staysOpen(): Promise<void> {
  await sleep(200);
  expect(quit).not.toHaveBeenCalled();
}

async function close(window: DesktopWindow): Promise<void> {
  // Listens before it closes, as the event may come before `close` returns.
  const closed = once(window, "closed");
  window.close();
  await closed;
}

test("there is one window for each source, and it is found until it closes", async () => {
  const first = await open(WindowType.FILTER_EDIT, { sourceId: "a" });
  const second = await open(WindowType.FILTER_EDIT, { sourceId: "b" });
  expect(await open(WindowType.FILTER_EDIT, { sourceId: "a" })).toBe(first);
  expect(second).not.toBe(first);
  await close(first);
  expect(manager.getWinByType(WindowType.FILTER_EDIT, { sourceId: "a" })).toBeUndefined();
  // Without a source any window of the type will do, and with "a" closed only "b" is left to be
  // found.
  expect(manager.getWinByType(WindowType.FILTER_EDIT)).toBe(second);
});

test("a window comes back where it stood", async () => {
  const about = await open(WindowType.ABOUT);
  about.setBounds({ x: 40, y: 60 });
  await close(about);
  expect((await open(WindowType.ABOUT)).bounds).toMatchObject({ x: 40, y: 60 });
});

test("each page of the service has a place of its own, from the host's hand only", async () => {
  // The two addresses differ in their path only, so a place remembered for the whole site would
  // fail here.
  const [help, news] = ["help", "news"].map((name) => ({ url: `http://m.example.org/${name}` }));
  const first = await open(WindowType.IFRAME_MODAL, help);
  const middle = first.bounds;
  first.setBounds({ x: 40, y: 60 });
  await close(first);
  const other = await open(WindowType.IFRAME_MODAL, news);
  // Had the news taken over the place of the help page, it would stand at 40, 60. It stands where
  // a page never moved stands, in its full bounds.
  expect(other.bounds).toEqual(middle);
  await close(other);
  expect((await open(WindowType.IFRAME_MODAL, help)).bounds).toMatchObject({ x: 40, y: 60 });
});

test("a window that the host opens while he signs in stands over the login and goes with it", async () => {
  // The workbench exists but is hidden, so the window opened next has to take the login for its
  // parent.
  await open(WindowType.STREAMING).then((workbench) => workbench.hide());
  const login = await open(WindowType.LOGIN);
  const about = await open(WindowType.ABOUT);
  expect(about.options.parent).toBe(login);
  const closed = once(about, "closed");
  login.close();
  await closed;
});

test("who signs in again beside his workbench keeps what he has open", async () => {
  await open(WindowType.STREAMING);
  // Made by `createWindow` and not by `open`: opening the login that way hides the workbench and
  // destroys the editors, as a later test shows.
  const login = manager.createWindow(WindowType.LOGIN, { displayType: "card" })!;
  await once(login, "show");
  const editor = await open(WindowType.SOURCE_EDIT, { sourceId: "a" });
  await close(login);
  expect(editor.isDestroyed).toBe(false);
});

/** This process must go on meanwhile: it hides new windows until they have their place. */
const windowProperty = async (...args: string[]) =>
  (await promisify(execFile)("xprop", args)).stdout;

/** Of three windows on the screen; the other two belong to it. */
async function isWorkbenchLowest(): Promise<boolean> {
  const stacked = await windowProperty("-root", "_NET_CLIENT_LIST_STACKING");
  // The window manager lists windows from the bottom up, so the first of three is the lowest and
  // the third the top one; the middle one is skipped.
  const [lowest = "", , top] = stacked.match(/0x\w+/g) ?? [];
  // With fewer than three windows listed there is nothing to compare yet. The answer is no, and
  // the poll asks again.
  if (top === undefined) return false;
  // The top window names the one it belongs to. If that is the lowest, the lowest is the
  // workbench.
  return (await windowProperty("-id", top, "WM_TRANSIENT_FOR")).includes(lowest);
}

test("tool windows stand beside each other, and above the workbench while that is used", async () => {
  const workbench = await open(WindowType.STREAMING);
  const mixer = await open(WindowType.VOLCONTROL_DETAIL);
  const status = await open(WindowType.ROOM_STATUS_DETAIL);
  // Zero means that they do not overlap; their edges may touch.
  expect(sharedArea(mixer.bounds, status.bounds)).toBe(0);
  await expect.poll(isWorkbenchLowest).toBe(true);
  workbench.focus();
  await expect.poll(() => workbench.isFocused).toBe(true);
  // The order was already right before the focus, so without a pause the poll could be content
  // with the old one before a raise takes effect.
  await sleep(300); // the window system is no part of us
  await expect.poll(isWorkbenchLowest).toBe(true);
});

test("a window that has made room for another one has its own place again afterwards", async () => {
  const status = await open(WindowType.ROOM_STATUS_DETAIL);
  const { x, y } = status.bounds;
  await close(status);
  const mixer = await open(WindowType.VOLCONTROL_DETAIL);
  const aside = await open(WindowType.ROOM_STATUS_DETAIL);
  // The mixer holds the usual place, so the status window is put elsewhere. That place was not the
  // host's choice and must not be remembered, which the last line of the test checks.
  expect(aside.bounds.x).not.toBe(x);
  await close(aside);
  await close(mixer);
  expect((await open(WindowType.ROOM_STATUS_DETAIL)).bounds).toMatchObject({ x, y });
});

test("a window that is closed while its page is still coming goes all the same", async () => {
  // `open` returns at "show", which need not wait for the page to finish. Ten rounds let the close
  // fall on different moments of the loading.
  for (let times = 0; times < 10; times++) await close(await open(WindowType.ABOUT));
  // There is no poll here: a window has to be off the list by the time its "closed" event is out.
  expect(probe.desktop.windows).toEqual([]);
});

test("a window goes also when the browser forgets that it was closed", async () => {
  const about = await open(WindowType.ABOUT);
  await about.processId(); // it stands
  // Only the first call is swallowed and reports success; later ones reach the real method. More
  // than one call shows that the window was not left to that first answer.
  const forgotten = vi.spyOn(WindowSide.prototype, "destroy").mockResolvedValueOnce();
  await close(about);
  expect(forgotten.mock.calls.length).toBeGreaterThan(1);
  forgotten.mockRestore();
});

async function killPage(window: DesktopWindow): Promise<void> {
  const crashed = once(window, "crashed");
  // Kills the process of the page, not the window, which has to notice the loss and report it as
  // "crashed".
  process.kill((await window.processId())!, "SIGKILL");
  await crashed;
}

/** By the clock it dies as soon as it was brought back, however slow the machine is. */
async function killPageAgain(window: DesktopWindow): Promise<void> {
  // Needs a page that has been brought back before, since the stored time is that of the last
  // reload.
  const reloaded = stores.localStore.get(StoreKey.RELOAD_PAGE_LAST_TIME)!;
  // With the clock standing at that time, no time seems to have passed: after a reload at 1000, a
  // death at 61000 still counts as 0 ms later and not 60000. The clock runs again once the crash
  // has been reported.
  const clock = vi.spyOn(Date, "now").mockReturnValue(reloaded);
  await killPage(window);
  clock.mockRestore();
}

test("a page that dies comes back with what it was opened with, and goes with its window when it dies again", async () => {
  stores.localStore.set(StoreKey.IS_CRASH_RELOAD_PAGE, true);
  const mixer = await open(WindowType.VOLCONTROL_DETAIL, { fromId: 7 });
  const send = vi.spyOn(mixer, "send");
  await killPage(mixer);
  await once(mixer, "ready");
  expect(send).toHaveBeenCalledWith(IpcChannel.WINDOW_ONMOUNT_ARGS, {
    pageData: { fromId: 7 },
    title: "混音器",
    webContentId: mixer.id,
  });
  // Not only the data but also the page's `host` object has to be there after the reload.
  expect(await mixer.run("typeof host")).toBe("object");
  const closed = once(mixer, "closed");
  await killPageAgain(mixer);
  await closed;
});

test("login and workbench take each other's place, and the last of them ends the program", async () => {
  const workbench = await open(WindowType.STREAMING);
  const editor = await open(WindowType.SOURCE_EDIT, { sourceId: "a" });
  const login = await open(WindowType.LOGIN);
  // The workbench is only hidden and can come back, whereas the editor is gone for good.
  expect([workbench.isVisible, editor.isDestroyed]).toEqual([false, true]);
  const gone = once(login, "closed");
  // The same object comes back, and the login closes by itself in return.
  expect(await open(WindowType.STREAMING)).toBe(workbench);
  await gone;
  await staysOpen();

  manager.logoutCloseAll();
  const next = await open(WindowType.LOGIN);
  // Signing out destroys the workbench instead of hiding it, so nothing of it is left for the next
  // host.
  expect(workbench.isDestroyed).toBe(true);
  await staysOpen();
  await close(next);
  // The login was the last window, so its close ends the program, and does so once.
  await expect.poll(() => quit.mock.calls.length).toBe(1);
});

test("a program that must be updated first lives and ends with the updater", async () => {
  const workbench = await open(WindowType.STREAMING);
  const updater = await open(WindowType.CLIENT_UPDATER);
  await close(workbench);
  await staysOpen();
  await close(updater);
  await expect.poll(() => quit.mock.calls.length).toBe(1);
});

/** What that window's page asks for next. */
const asked = (window: DesktopWindow, channel: string) =>
  new Promise((resolve) => {
    // Must be called before the page acts, as an earlier request is not kept. Both pages may use
    // the same channel, so the sender's window decides whose request it is.
    probe.desktop.messages.on(channel, (sender, request) => {
      if (sender.window === window) resolve(request);
    });
  });

test("a page of the service that fills its window drives the program, and any page asks to be closed", async () => {
  const service = createServer(({ url: path }, response) => {
    // The request stays open, so the page never finishes loading, and its window has to show
    // itself nevertheless.
    if (path !== "/") return; // its picture never comes
    response.setHeader("content-type", "text/html").end("<!doctype html>page <img src=picture>");
  });
  service.listen(0, "127.0.0.1");
  await once(service, "listening");
  const { port } = service.address() as AddressInfo;
  const url = `http://m.${settings.domain}:${port}/`;
  const page = await open(WindowType.IFRAME_MODAL, { url, transparent: true });
  const newer = await open(WindowType.IFRAME_MODAL, {
    url: `http://m.example.localhost:${port}/`,
    transparent: true,
  });
  expect(page.address).toBe(url);
  // Only the page under the service's own domain is given `QxnClient`; the one under
  // example.localhost goes without.
  expect(await newer.run("typeof QxnClient")).toBe("undefined");
  const opening = asked(page, IpcChannel.OPEN_WINDOW);
  // The arguments travel as JSON text: "music" with { "a": 1 } arrives as a request for the audio
  // player with the parsed object as its data.
  await page.run(`QxnClient.invokeMethod("music", '{ "a": 1 }')`);
  expect(await opening).toEqual({ type: WindowType.AUDIO_PLAYER, mountData: { a: 1 } });
  const closing = asked(newer, IpcChannel.CLOSE_WINDOW);
  await newer.run(`postMessage({ type: "close-window" }, "*")`);
  expect(await closing).toEqual({});
  // The picture requests are still unanswered and would keep the server from closing.
  service.closeAllConnections();
  service.close();
});

test("a projection fills the screen and leaves it by key, and its page is told", async () => {
  const projection = manager.openWindow(WindowType.PROJECTION_DISPLAY, {
    id: "a",
    type: "source",
  })!;
  await once(projection, "ready");
  const send = vi.spyOn(projection, "send");
  const told = (payload: boolean) =>
    vi.waitFor(
      () =>
        expect(send).toHaveBeenCalledWith(IpcChannel.MESSAGE_FROM_WINDOW, {
          event: WindowEvent.EVENT_WINDOW_FULLSCREEN,
          payload,
        }),
      90_000,
    );
  // xdotool sends its keys to whichever window has the focus, so the projection must have it
  // first.
  projection.focus();
  await expect.poll(() => projection.isFocused).toBe(true);
  await projection.run("new Promise((resolve) => requestAnimationFrame(() => resolve(0)))"); // it knows its keys
  execFileSync("xdotool", ["key", "F11"]);
  await told(true);
  expect(projection.isFullScreen).toBe(true);
  // The page learns its new width after the window is already full screen, hence the poll. 1920 is
  // the width of the test's screen.
  await expect.poll(() => projection.run("innerWidth")).toBe(1920);
  execFileSync("xdotool", ["key", "Escape"]);
  await told(false);
  expect(projection.isFullScreen).toBe(false);
});

const notice = () => manager.getWinByType(WindowType.CRASH_REPORT);

test("a login that cannot be brought back says so, and the program ends with the notice", async () => {
  stores.localStore.delete(StoreKey.IS_CRASH_RELOAD_PAGE); // as before anybody has ever signed in
  const login = await open(WindowType.LOGIN);
  process.kill((await login.processId())!, "SIGKILL");
  await expect.poll(notice).toBeDefined();
  // The dead login is hidden rather than left beside the notice, and closing the notice then ends
  // the program.
  expect(login.isVisible).toBe(false);
  notice()?.close();
  await expect.poll(() => quit.mock.calls.length).toBe(1);
});

test("a workbench that dies at once again is given up, on the air and while it records never", async () => {
  stores.localStore.set(StoreKey.IS_CRASH_RELOAD_PAGE, true);
  // An earlier test has left the time of its reload here. Without it the first death below cannot
  // pass for a second one.
  stores.localStore.delete(StoreKey.RELOAD_PAGE_LAST_TIME);
  const workbench = await open(WindowType.STREAMING);
  await killPage(workbench);
  await once(workbench, "ready");
  stores.localStore.delete(StoreKey.IS_CRASH_RELOAD_PAGE); // nobody has said yet whether pages come back
  for (const [key, state] of [
    [StoreKey.CURRENT_STREAMING_STATUS, StreamingState.STREAMING_STARTED],
    [StoreKey.RECORD_STATUS, StreamingState.RECORDING_STARTED],
  ] as const) {
    // In either state the page is killed soon after its last reload, and it still comes back
    // without a notice. Each state is removed again so that the next one is tried alone.
    stores.localStore.set(key, state);
    await killPage(workbench);
    await once(workbench, "ready");
    expect(notice()).toBeUndefined();
    stores.localStore.delete(key);
  }
  // Now neither streaming nor recording, the workbench gets no further chance when it dies right
  // after its reload.
  stores.localStore.set(StoreKey.IS_CRASH_RELOAD_PAGE, true);
  await killPageAgain(workbench);
  await expect.poll(notice).toBeDefined();
  // the browser's own page about it is never seen, and its cross is a way out too
  await expect.poll(() => workbench.address).toContain("/empty.html");
  notice()?.close();
  // Closing the notice takes the abandoned workbench with it.
  await expect.poll(() => workbench.isDestroyed).toBe(true);
});
