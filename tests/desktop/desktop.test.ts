/*
 * Tests the desktop layer against a running Chromium. One suite runs twice, headless and with
 * windows; the other needs an X display, where wmctrl, xdotool and xprop press, type and look as a
 * host would. Each suite starts one probe desktop that its tests share, so windows left over are
 * destroyed after each test. Pages, browser and window system answer in their own time: states are
 * therefore polled with until, and many events are subscribed to before the step that causes them.
 * Scripts given to window.run are evaluated in the page, and their value comes back to the test.
 */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";

import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import type { Window } from "#platform/desktop/main/window.ts";
import type { PageCover } from "#platform/desktop/protocol.ts";
import { findCommands, tell } from "#platform/system/leftovers.ts";

import { type ProbeDesktop, startProbeDesktop } from "./probeDesktop.ts";

/** Until the condition holds; the last value is shown when it never does. */
async function until<Value>(read: () => Value | Promise<Value>, wanted: Value): Promise<void> {
  // It compares by content, so arrays and objects can be awaited as well as single values.
  await expect.poll(read, { interval: 20 }).toEqual(wanted);
}

/**
 * Splitting gives one piece more than there are matches, hence the minus one: two windows titled
 * "probe" give three pieces and so 2. A window whose title has been changed to something without
 * that word is not counted.
 */
const shownWindows = () => execFileSync("wmctrl", ["-l"]).toString().split("probe").length - 1;
const placesOfWindows = () => execFileSync("wmctrl", ["-lG"]).toString();
/** The window system's number of the window with that title. */
const systemIdOf = (title: string) =>
  execFileSync("wmctrl", ["-l"])
    .toString()
    .split("\n")
    .find((line) => line.endsWith(title))
    ?.split(" ")[0] ?? "";
/**
 * It serves for keys and questions about windows, too. xdotool takes several commands in one call
 * and runs them in order, and the test stands still until it is done. Arguments have to be
 * strings, so numbers are converted here.
 */
const mouse = (...args: (string | number)[]) => execFileSync("xdotool", args.map(String));
/** Of the window that has the keyboard. */
const activeTitle = () => mouse("getactivewindow", "getwindowname").toString().trim();
/** Of the window before all others. */
const topTitle = () => {
  // The property lists the windows from the bottom to the top, so the last word of the output is
  // the number of the topmost one.
  const stack = execFileSync("xprop", ["-root", "_NET_CLIENT_LIST_STACKING"]).toString();
  return mouse("getwindowname", stack.trim().split(" ").at(-1)).toString().trim();
};
/** As a page tells it that something lies over it and far around. */
const coverOf = (kind: PageCover["kind"], width = 4000): string => {
  // With the default width the area reaches from -2000 to 2000 both ways, counted from the page's
  // corner, and so over windows placed beside it. A width of 2100 ends at x = 100 and leaves
  // neighbours further to the right free.
  const areas = kind === "none" ? [] : [{ x: -2000, y: -2000, width, height: 4000 }];
  return JSON.stringify({ kind, areas } satisfies PageCover);
};
/**
 * Both are JSON texts, which can be put into a page's script as object literals.
 */
const [OVER_ALL, UNCOVERED] = [coverOf("asks"), coverOf("none")];
const click = (x: number, y: number) => mouse("mousemove", x, y, "click", 1);

/** By its head or an edge. Completes when the window follows the pointer. */
async function takeHold(window: DesktopWindow, x: number, y: number): Promise<void> {
  // The spy still calls the real method. It shows when the page's message about the hold has
  // reached the window; a movement made before that could be lost.
  const heard = vi.spyOn(window as Window, "heard");
  // The pause of 0.1 seconds lies between the pointer's arrival and the press. The button stays
  // down afterwards: the caller moves the pointer and has to release it with mouseup.
  mouse("mousemove", x, y, "sleep", 0.1, "mousedown", 1);
  await until(
    () => heard.mock.calls.some(([channel]) => channel.startsWith("desktop:take-")),
    true,
  );
  heard.mockRestore();
}

/** From now on its page keeps what is typed there, and its title tells it from the others. */
const noteKeys = (window: DesktopWindow) =>
  window.run(`globalThis.keys = []; addEventListener("keydown", ({ key }) => keys.push(key));
    document.title = "${window.id}"; 0`);

/** A page of another site in a frame of the window's. Returns what ends its server. */
async function frameService(window: DesktopWindow, place: string, html: string) {
  const service = createServer((_, response) =>
    response.setHeader("content-type", "text/html").end(`<!doctype html>${html}`),
  );
  await new Promise<void>((resolve) => {
    // Port 0 lets the system pick a free port, which is known only once the server listens. That
    // is why the address is read after this promise.
    service.listen(0, "127.0.0.1", resolve);
  });
  const { port } = service.address() as AddressInfo;
  // Run completes at the frame's load event, so the document is there, though perhaps not drawn
  // yet. Chromium takes names under localhost for the loopback address, so this one reaches the
  // server without a name service. The permission for the clipboard is needed by the frame whose
  // link copies a text.
  await window.run(`new Promise((resolve) => {
    const frame = document.createElement("iframe");
    frame.style = "position: fixed; ${place}";
    frame.onload = resolve;
    frame.allow = "clipboard-write";
    frame.src = "http://module.example.localhost:${port}/";
    document.body.append(frame);
  })`);
  return () => service.close();
}

/** Whoever is asked for a file gets one called "chooser", until the system's own is wanted again. */
function answerChoosers({ folder }: ProbeDesktop): () => void {
  const chooser = join(folder, "chooser");
  // The script prints its own path as the chosen file, so a file field ends up with a file that
  // exists and is named "chooser". The mode makes it executable.
  writeFileSync(chooser, `#!/bin/sh\necho "${chooser}"\n`, { mode: 0o755 });
  process.env["WORKBENCH_FOLDER_CHOOSER"] = chooser;
  return () => {
    delete process.env["WORKBENCH_FOLDER_CHOOSER"];
  };
}

/** What a failed test leaves behind would be in the way of the next. */
async function closeAll({ desktop }: ProbeDesktop): Promise<void> {
  for (const window of desktop.windows) window.destroy();
  // The next test may count windows, so the list has to be empty before it begins.
  await until(() => desktop.windows.length, 0);
}

// Each of the two runs has a probe desktop of its own, started once for all tests in it.
describe.each([false, true])("headless %s", (headless) => {
  let probe: ProbeDesktop;
  beforeAll(async () => {
    probe = await startProbeDesktop({ headless });
  });
  afterEach(() => closeAll(probe));
  afterAll(() => probe.stop());

  test("a window has its size, moves, and comes back out of its arrangements", async () => {
    const window = await probe.open({ x: 100, y: 80, width: 520, height: 360 });
    // The page learns its size later than the window does, so its view is polled.
    await until(() => window.run("[innerWidth, innerHeight]"), [520, 360]);
    window.setBounds({ x: 300, width: 600 });
    // Only the given parts change: x and width are replaced, while y = 80 and height = 360 stay.
    // The window's own answer is right at once, without polling.
    expect(window.bounds).toEqual({ x: 300, y: 80, width: 600, height: 360 });
    await until(() => window.run("[innerWidth, innerHeight]"), [600, 360]);
    window.maximize();
    expect(window.isMaximized).toBe(true);
    // The exact width is left open; more than 1800 is far enough from the 600 before.
    await until(async () => Number(await window.run("innerWidth")) > 1800, true);
    window.restore();
    await until(
      () => window.run("[screenX, screenY, innerWidth, innerHeight]"),
      [300, 80, 600, 360],
    );
    // Coming back means the place and size from before maximize, with the changes made by
    // setBounds, and not those the window was opened with.
    await until(() => window.bounds, { x: 300, y: 80, width: 600, height: 360 });
    window.destroy();
    expect(window.isDestroyed).toBe(true);
    // The window counts as destroyed at once, but the event comes later, so it can still be
    // awaited here. After it the desktop no longer finds the window by its id.
    await once(window, "closed");
    expect(probe.desktop.windowById(window.id)).toBeUndefined();
  });

  test("messages, calls and blocking calls keep the order in which they were sent", async () => {
    const window = await probe.open();
    const heard: unknown[] = [];
    const ends = [
      probe.desktop.messages.on("count", (_, value) => heard.push(value)),
      probe.desktop.messages.handle("heard", async () => {
        // The delay makes the handler a truly asynchronous one while the page stands still in
        // callSync.
        await sleep(1);
        return heard.length;
      }),
    ];
    // Each round posts ten numbers and then blocks for the count. Had the call overtaken the posts
    // before it, a round would see too few: the first has to see 10, the second 20 and the last
    // 500.
    const seen = await window.run(`(() => {
      const seen = [];
      for (let round = 1; round <= 50; round++) {
        for (let n = 0; n < 10; n++) host.post("count", n);
        seen.push(host.callSync("heard"));
      }
      return seen;
    })()`);
    expect(seen).toEqual(Array.from({ length: 50 }, (_, round) => (round + 1) * 10));
    // A call that has no handler must be rejected with the name of the channel instead of leaving
    // the page waiting.
    expect(await window.run(`host.call("nobody").catch((error) => error.message)`)).toBe(
      'nobody answers "nobody"',
    );
    for (const end of ends) end();
    window.destroy();
  });

  test("a message carries bytes, dates, big integers and missing arguments", async () => {
    const window = await probe.open();
    const end = probe.desktop.messages.handle("echo", (_, ...args) => args);
    // The values cross to the main side and back, and the page then turns them into ones that are
    // easy to compare: the date of 5 milliseconds becomes 5, and 7n becomes "7". The object with
    // the key "$date" must come back as that object and not as a date.
    const kinds =
      await window.run(`host.call("echo", new Uint8Array([1, 255]), new Date(5), 7n, undefined, { "$date": 1, b: 2 })
      .then(([bytes, date, big, none, plain]) => [[...bytes], date.getTime(), String(big), String(none), plain])`);
    expect(kinds).toEqual([[1, 255], 5, "7", "undefined", { $date: 1, b: 2 }]);
    end();
    window.destroy();
  });

  test("stores end up the same everywhere, and a message is never older than its sender's store", async () => {
    const [one, two] = [await probe.open(), await probe.open()];
    // Both pages write to "last" at the same time, the first 0 to 199 and the second 1000 to 1199,
    // so which one wins is open. Each also writes under a key of its own, w0 or w1. The short
    // pause after some of the changes lets those of the other page come in between.
    await Promise.all(
      [one, two].map((window, index) =>
        window.run(`(async () => {
          globalThis.store = host.openStore("shared");
          for (let n = 0; n < 200; n++) {
            store.change([{ kind: "set", path: ["last"], value: ${index} * 1000 + n }, { kind: "set", path: ["w${index}", "n"], value: n }]);
            if (n % 20 === 0) await new Promise((resolve) => setTimeout(resolve, 1));
          }
        })()`),
      ),
    );
    // The main side's copy is the measure: both pages and the file on disk have to agree with it.
    const main = probe.stores.open("shared");
    await until(() => one.run("store.read()"), main.read());
    await until(() => two.run("store.read()"), main.read());
    expect(JSON.parse(readFileSync(join(probe.folder, "shared.json"), "utf8"))).toEqual(
      main.read(),
    );

    const relay = probe.desktop.messages.on("relay", (_, value) => two.send("relay", value));
    // The page compares its store with the number at the moment the message arrives. A store that
    // lags behind counts as wrong, and so does one that has run ahead. The 0 at the end gives run
    // a plain value to return.
    await two.run(`globalThis.wrong = 0; globalThis.got = 0;
      host.on("relay", (n) => { got++; if (store.read().fresh !== n) wrong++; }); 0`);
    // The blocking call keeps the page from its next change until main has answered. As messages
    // keep their order, main has taken the change and passed the number on by then, so change n +
    // 1 cannot overtake message n on its way to the other page.
    await one.run(
      `for (let n = 0; n < 100; n++) { store.change([{ kind: "set", path: ["fresh"], value: n }]); host.post("relay", n); host.callSync("desktop:files", "exists", "/"); } 0`,
    );
    await until(() => two.run("[got, wrong]"), [100, 0]);
    relay();
    one.destroy();
    two.destroy();
  });

  test("a page comes whole though the network changes while it loads", async () => {
    probe.cutScripts(true);
    // The probe is shared, so the switch has to be put back even when this test fails.
    onTestFinished(() => probe.cutScripts(false));
    const window = await probe.open({ show: false });
    expect(await window.run("1 + 1")).toBe(2);
  });

  test("a blocked page leaves the others alone", async () => {
    const [blocked, other] = [await probe.open(), await probe.open()];
    const answers: (() => void)[] = [];
    // The handler answers only when the test calls the stored resolve, so the page stands still
    // for as long as the test wants.
    const end = probe.desktop.messages.handle(
      "slow",
      () => new Promise<void>((resolve) => answers.push(resolve)),
    );
    // Awaiting this here would never end: run completes when callSync returns, and the answer is
    // given only further down.
    const waiting = blocked.run(`host.callSync("slow")`);
    await until(() => answers.length, 1);
    // A blocking call from the second page is answered while the first one is still waiting for
    // its own.
    expect(await other.run(`host.callSync("desktop:files", "exists", "/")`)).toBe(true);
    answers[0]?.();
    await waiting;
    end();
    blocked.destroy();
    other.destroy();
  });

  test("a guarded window closes only when its page agrees; a reload by main asks nobody", async () => {
    const window = await probe.open();
    // The page decides by the value of agree and counts how often it has been asked.
    await window.run(
      `globalThis.agree = false; globalThis.asked = 0; guardClosing(() => { asked++; return agree; }); 0`,
    );
    window.close();
    // Once the count is 1 the page has been asked, so the window still being there is a refusal
    // and not merely a look taken too early.
    await until(() => window.run("asked"), 1);
    expect(window.isDestroyed).toBe(false);
    await window.run("agree = true; 0");
    window.close();
    await once(window, "closed");
  });

  test("a crashed page tells why and comes back in place", async () => {
    const window = await probe.open();
    expect(await window.heap()).toMatchObject({ embedderHeapUsedSize: expect.any(Number) });
    const processId = await window.processId();
    const crashed = once(window, "crashed");
    // The page's process gets no chance to say goodbye. The event must carry the reason as its
    // first argument, and it is subscribed to before the signal is sent.
    process.kill(processId!, "SIGKILL");
    expect((await crashed)[0]).toBe("killed");
    // Sent while no page is alive to hear it; the reload that follows must work all the same.
    window.send("late", 1);
    const ready = once(window, "ready");
    window.reload();
    await ready;
    // 500 is the width that the probe's windows have when the test asks for none.
    await until(() => window.run("innerWidth"), 500);
    // The new document must be able to make blocking calls again, not merely be displayed.
    expect(await window.run(`host.callSync("desktop:files", "exists", "/")`)).toBe(true);
    window.destroy();
  });

  test("a page that goes on asking while it is left makes room for the next document", async () => {
    const window = (await probe.open()) as Window;
    const nextAnswered = new Promise<void>((resolve) => {
      // The handler of "wait" answers only when the browser has received the next document. The
      // old page is thus blocked in its call exactly while its successor is being fetched.
      window.page?.on("Network.responseReceived", ({ type }) => type === "Document" && resolve());
    });
    const { messages } = probe.desktop;
    const end = messages.handle("wait", () => nextAnswered);
    const speaks = new Promise<void>((resolve) => {
      messages.on("probe-ready", ({ id }) => id === window.id && resolve());
    });
    // The timer lets run return before the page leaves. The script goes on after reload(): it
    // blocks, posts and blocks again while the browser is already changing documents.
    await window.run(`void setTimeout(() => {
      location.reload();
      host.callSync("wait");
      host.post("dropped by the browser");
      host.callSync("desktop:files", "exists", "/");
    })`);
    await speaks;
    expect(await window.run(`host.callSync("desktop:files", "exists", "/")`)).toBe(true);
    // No blocking call of the old document may be left over, or the new one would find the line
    // busy.
    expect(window.line?.isWaiting).toBe(false);
    end();
    window.destroy();
  });

  test("nothing but our own top document has a line, and the page server wants the key", async () => {
    const foreign = createServer((_, response) => {
      response.setHeader("content-type", "text/html");
      // The frame tries to send a message on "intruder" through the line's function, then reports
      // any other globals whose names begin with "__workbench". The try lets the report go out
      // even when the function is missing.
      response.end(
        "<script>try { __workbenchLine('{\"channel\":\"intruder\",\"args\":[]}'); } catch {} parent.postMessage(Object.keys(globalThis).filter((name) => name.startsWith('__workbench') && name !== '__workbenchLine').join(), '*');</script>",
      );
    });
    await new Promise<void>((resolve) => {
      foreign.listen(0, "127.0.0.1", resolve);
    });
    const { port } = foreign.address() as AddressInfo;
    const intruders: unknown[] = [];
    const end = probe.desktop.messages.on("intruder", () => intruders.push(1));
    const window = await probe.open();
    const globals = await window.run(`new Promise((resolve) => {
      addEventListener("message", (event) => resolve(event.data), { once: true });
      const frame = document.createElement("iframe"); frame.src = "http://localhost:${port}/"; document.body.append(frame);
    })`);
    // The names are joined into one string, so an empty one means that the frame has found none.
    expect(globals).toBe("");
    // This round trip gives a message of the frame the time to arrive; without it the empty list
    // below would prove little.
    expect(await window.run(`host.callSync("desktop:files", "exists", "/")`)).toBe(true); // after it
    expect(intruders).toEqual([]);
    // Node asks the page server directly and without the key, so it has to be refused although the
    // request comes from the same machine.
    const outside = await fetch(`http://127.0.0.1:${new URL(probe.origin).port}/index.html`);
    expect(outside.status).toBe(403);
    end();
    foreign.close();
    window.destroy();
  });

  test("a page opens no window by itself; the program hears the address", async () => {
    const window = await probe.open();
    // The event may come before run has returned, so it is subscribed to first. In the page,
    // window.open gives null, as for a blocked window.
    const asked = once(probe.desktop, "open-address");
    expect(await window.run(`window.open("https://example.com/x") === null`)).toBe(true);
    expect((await asked)[0]).toBe("https://example.com/x");
    window.destroy();
  });

  test("a guest is shown whatever its headers say, stays where it must, and can speak to its page", async () => {
    const service = createServer((request, response) => {
      response.setHeader("content-type", "text/html");
      // DENY normally keeps a browser from displaying a document in any frame; this guest has to
      // appear nonetheless. Its cookie is closed to scripts, which is why the test looks for it
      // among the desktop's cookies.
      response.setHeader("x-frame-options", "DENY");
      response.setHeader("set-cookie", "sid=1; HttpOnly; SameSite=None; Secure; Path=/");
      // The guest first makes JSON.stringify give broken text and sends a message, then restores
      // it and sends "hello". Only the second may arrive, so a broken message neither gets through
      // nor stops the next one. The field line tells whether the guest can see the page's line; it
      // has to be the text "undefined".
      response.end(
        `<title>guest</title>${request.url}<script>const { stringify } = JSON; JSON.stringify = () => "{"; guestBridge.sendMessageToHost("broken"); JSON.stringify = stringify;
        guestBridge.sendMessageToHost("hello", { path: location.pathname, line: typeof __workbenchLine })</script>`,
      );
    });
    await new Promise<void>((resolve) => {
      service.listen(0, "127.0.0.1", resolve);
    });
    const { port } = service.address() as AddressInfo;
    const window = await probe.open();
    // The page records the path of each address the guest wants to go to and refuses the one that
    // ends in "/elsewhere". The first load is asked about as well, so "/form" stands in the list,
    // too.
    await window.run(`(() => {
      globalThis.heard = []; globalThis.asked = [];
      const frame = document.createElement("iframe"); frame.setAttribute("sandbox", GUEST_SANDBOX); document.body.append(frame);
      globalThis.guest = openGuest(frame, {
        willNavigate(address) { asked.push(new URL(address).pathname); return !address.endsWith("/elsewhere"); },
        message: (channel, data) => heard.push([channel, data]),
      });
      guest.load("http://login.example.localhost:${port}/form");
    })()`);
    await until(() => window.run("heard"), [["hello", { path: "/form", line: "undefined" }]]);
    await window.run(`guest.run("void (location.href = '/elsewhere')")`);
    await until(() => window.run("asked"), ["/form", "/elsewhere"]);
    // A refused navigation causes no event to wait for. The pause gives a wrong one time to show
    // before the path is read.
    await sleep(100);
    expect(await window.run(`guest.run("location.pathname")`)).toBe("/form");
    await until(async () => (await probe.desktop.cookies.get({ name: "sid" })).length, 1);
    const heap = async () => (await window.run(`host.call("desktop:heap")`)) as number;
    const before = await heap();
    // Four million numbers of 8 bytes each are about 32 MB, and the global keeps them alive. The
    // heap has to grow by more than 20 MB, which shows that the guest's memory is counted with the
    // page's.
    await window.run(
      `guest.run("void (globalThis.held = Array.from({ length: 4e6 }, Math.random))")`,
    );
    expect(await heap()).toBeGreaterThan(before + 2e7);
    service.close();
    window.destroy();
  });

  test("a page that asks the service all evening keeps no record of it, and its answers are watched all the same", async () => {
    const window = (await probe.open()) as Window;
    const { page } = window;
    // Gives the id of the next request for which the browser reports an answer. Call it before
    // ask, or the event may already be past.
    const answer = () =>
      new Promise<string>((resolve) => {
        page?.on("Network.responseReceivedExtraInfo", ({ requestId }) => resolve(requestId));
      });
    const ask = (times: number) =>
      window.run(
        `Promise.all(Array.from({ length: ${times} }, () => fetch("/none"))).then(() => 0)`,
      );
    const first = answer();
    await ask(1);
    const record = { requestId: await first };
    const isKept = async () => {
      // The browser is asked for the body of the very first answer. Both success and failure are
      // turned into text, and the words below mean that the record is gone.
      const told = await page?.send("Network.getResponseBody", record).then(String, String);
      return !told?.includes("No resource with given identifier");
    };
    expect(await isKept()).toBe(true);
    // So many requests must make the window let go of its old records, the first one among them.
    await ask(250);
    await until(isKept, false);
    // After the records have been dropped the browser must still report answers; otherwise this
    // promise would stay open and the test would run into its time limit.
    const next = answer();
    await ask(1);
    await next;
    window.destroy();
  });

  test("clearing the storage leaves neither cookies nor what pages have kept, and both are told", async () => {
    const window = await probe.open();
    const told: string[][] = [];
    // Each event brings the whole list, so the last entry is the state after the latest change.
    // The checks below do not poll: the event must have come by the time set or clearStorage
    // completes.
    probe.desktop.cookies.on("changed", (all) => told.push(all.map(({ name }) => name)));
    await probe.desktop.cookies.set({ name: "new", value: "1", url: "https://example.com/" });
    expect(told.at(-1)).toContain("new");
    await window.run(`localStorage.setItem("host", "1")`);
    await probe.desktop.cookies.clearStorage();
    expect(told.at(-1)).toEqual([]);
    expect(await probe.desktop.cookies.get()).toEqual([]);
    expect(await window.run("localStorage.length")).toBe(0);
    window.destroy();
  });

  test("a download gets its folder and only the last part of its name, and replaces no file", async () => {
    const window = await probe.open();
    // The address of a blob is valid only in the browser that holds it and for its page's origin,
    // so the download has to go through this window.
    const address = (await window.run(`URL.createObjectURL(new Blob(["content"]))`)) as string;
    const folder = join(probe.folder, "chosen");
    // The wanted name tries to climb two folders up; only "文件.txt" may be left of it. The test
    // does not make the folder, so the download has to.
    const load = () =>
      probe.desktop.download({ address, folder, fileName: "../../文件.txt", from: window });
    const path = await load();
    expect(path).toBe(join(folder, "文件.txt"));
    expect(readFileSync(path, "utf8")).toBe("content");
    writeFileSync(path, "the host's own");
    // The name is taken now. The second download must go to another path and say which, while the
    // file that was there keeps its content.
    expect(readFileSync(await load(), "utf8")).toBe("content");
    expect(readFileSync(path, "utf8")).toBe("the host's own");
    // Here the folder's path is that of a file, so making the folder fails. Afterwards the folder
    // for unfinished parts has to be empty, both after this failure and after the downloads that
    // went well.
    const lost = probe.desktop.download({ address, folder: path, from: window });
    await expect(lost).rejects.toThrow("EEXIST");
    expect(readdirSync(join(probe.folder, "parts"))).toEqual([]);
    window.destroy();
  });

  test("files of other sites are downloaded, also moved ones, and the page stays where it is", async () => {
    const site = createServer((request, response) => {
      // The second address sends the browser on to the first. The file is still called "moved", as
      // the name comes from the caller and not from the final address.
      if (request.url === "/moved") response.writeHead(302, { location: "/picture.svg" }).end();
      else response.setHeader("content-type", "image/svg+xml").end("<svg/>");
    });
    await new Promise<void>((resolve) => {
      site.listen(0, "127.0.0.1", resolve);
    });
    const window = await probe.open();
    const folder = join(probe.folder, "pictures");
    const load = (address: string, fileName: string) =>
      probe.desktop.download({ address, folder, fileName, from: window });
    const { port } = site.address() as AddressInfo;
    // Both downloads run at the same time and must not be mixed up.
    const paths = await Promise.all(
      ["picture.svg", "moved"].map((name) => load(`http://localhost:${port}/${name}`, name)),
    );
    expect(paths).toEqual([join(folder, "picture.svg"), join(folder, "moved")]);
    // Such an address would run as a script if the page followed it. It has to be rejected, and
    // the global still missing below shows that nothing was run.
    await expect(load("javascript:void(globalThis.intruder = 1)", "x")).rejects.toThrow(
      "no address",
    );
    expect(await window.run("[location.origin, typeof intruder]")).toEqual([
      probe.origin,
      "undefined",
    ]);
    site.close();
    window.destroy();
  });

  test("a window whose page never comes can be closed", async () => {
    // A server without a request handler takes the request and leaves it unanswered, so the page
    // goes on loading for as long as the test needs.
    const silent = createServer();
    const asked = once(silent, "request");
    await new Promise<void>((resolve) => {
      silent.listen(0, "127.0.0.1", resolve);
    });
    const window = probe.desktop.createWindow({ width: 300, height: 200 });
    // The load is not awaited, since it cannot finish. The server's event tells when the browser
    // has asked and is waiting.
    window.load(`http://localhost:${(silent.address() as AddressInfo).port}/`);
    await asked;
    window.destroy();
    await expect(once(window, "closed")).resolves.toEqual([]);
    silent.close();
  });

  test("the background page has a line, a camera's rights, and comes back after its death", async () => {
    const { desktop } = probe;
    // Completes when a page without a window says that it is ready. Messages that do come from a
    // window belong to other pages and are passed over. The listener removes itself after the
    // first match.
    const speaks = () =>
      new Promise<void>((resolve) => {
        const end = desktop.messages.on("probe-ready", ({ window }) => {
          if (window) return;
          end();
          resolve();
        });
      });
    const first = speaks();
    const page = desktop.openBackgroundPage(`${probe.origin}/`);
    /** On a busy machine Chromium now and then does not name the process of a new page. */
    const processOf = async (begun: Promise<unknown[]>): Promise<number> => {
      // When the event names no process, the page is opened anew and the next event is awaited,
      // again and again until one has a number. The subscription comes before open so that the
      // event cannot be missed.
      const [processId] = (await begun) as [number | undefined];
      if (processId !== undefined) return processId;
      const next = once(page, "begun");
      await page.open();
      return processOf(next);
    };
    const processId = await processOf(once(page, "begun"));
    await first;
    const crashed = once(page, "crashed");
    process.kill(processId, "SIGKILL");
    await crashed;
    const second = speaks();
    // After the reload the page has to speak a second time, which proves a new process with a
    // working line.
    await page.reload();
    await second;
    const begun = once(page, "begun");
    // The process of the reloaded page was not noted, so the page is opened once more to learn a
    // number that can be stopped.
    await page.open();
    process.kill(await processOf(begun), "SIGSTOP"); // one that hangs does not hinder the next
    const third = speaks();
    await page.open();
    await expect(third).resolves.toBeUndefined();
  });

  test("all of Chromium killed: the windows come back with their pages and places", async () => {
    const { desktop } = probe;
    const window = await probe.open({ x: 200, y: 150 });
    await until(() => window.run("document.readyState"), "complete"); // or "ready" would be this one
    // The manifest's time of change tells whether the restart has written the extension again.
    const written = () => statSync(join(probe.folder, "extension/manifest.json")).mtimeMs;
    const before = written();
    const restarted = once(desktop, "restarted");
    const ready = once(window, "ready");
    const profile = `--user-data-dir=${probe.folder}/chromium`;
    // The search covers only direct children of the test's process and compares whole command
    // lines. Chromium's helpers carry the same profile folder but are children of the browser, so
    // a single number comes back.
    const root = execFileSync("pgrep", ["-P", String(process.pid), "-f", "--", profile]); // not its children
    process.kill(Number(root), "SIGKILL");
    await restarted;
    await ready;
    expect(written()).toBe(before); // a full disk would not take it again
    expect(await window.run(`host.callSync("desktop:files", "exists", "/")`)).toBe(true);
    // Width, height and place all have to be those from before, in the page's eyes as well as in
    // the window's.
    await until(() => window.run("innerWidth"), 500);
    await until(() => window.bounds, { x: 200, y: 150, width: 500, height: 350 });
    window.destroy();
  });
});

describe("in real windows", () => {
  let probe: ProbeDesktop;
  beforeAll(async () => {
    // The tools used below see only windows on the X display, so this suite has no headless run.
    probe = await startProbeDesktop({ headless: false });
  });
  afterEach(() => closeAll(probe));
  afterAll(() => probe.stop());

  test("a hidden window is shown whole and in place", async () => {
    const window = await probe.open({ show: false, x: 400, y: 200 });
    expect(window.isVisible).toBe(false);
    await until(shownWindows, 0);
    window.show();
    // The columns are x, y, width and height, padded with blanks, hence the " +". The pattern
    // wants all four right in one line, so a window that is displayed at a wrong place or size
    // does not pass.
    await until(
      () => /400 +200 +500 +350 .*probe/.test(execFileSync("wmctrl", ["-lG"]).toString()),
      true,
    );
    window.hide();
    await until(shownWindows, 0);
    window.show();
    await until(
      () => /400 +200 +500 +350 .*probe/.test(execFileSync("wmctrl", ["-lG"]).toString()),
      true,
    );
    window.destroy();
  });

  test("a window that a busy machine makes slowly is hidden until it is shown", async () => {
    const profile = `--user-data-dir=${probe.folder}/chromium`;
    const root = Number(execFileSync("pgrep", ["-P", String(process.pid), "-f", "--", profile]));
    // The browser is stopped before the window is asked for, so it cannot be made in one go.
    process.kill(root, "SIGSTOP");
    const opening = probe.open({ show: false });
    // it gets little time, yet answers now and then: one that stands still would be ended
    for (let slice = 0; slice < 8; slice++) {
      // Each round stands still for 800 ms and then runs only for as long as one question about
      // cookies takes. Over eight rounds that makes at least 6.4 seconds of standstill.
      await sleep(800);
      process.kill(root, "SIGCONT");
      await probe.desktop.cookies.get({});
      process.kill(root, "SIGSTOP");
    }
    process.kill(root, "SIGCONT");
    const window = await opening;
    // The whole list has to be empty. Counting "probe" would overlook a window that has come up
    // but does not have its title yet.
    await until(() => execFileSync("wmctrl", ["-l"]).toString(), "");
    window.show();
    await until(shownWindows, 1);
    window.destroy();
  });

  test("the host drags a window by its head and its edge", async () => {
    const window = await probe.open({ x: 100, y: 100, minWidth: 450 });
    // x = 101 is just inside the left edge at 100. A move by 100 would leave a width of 400, but
    // the minimum is 450. The right edge stays at 600, so x stops at 600 - 450 = 150.
    await takeHold(window, 101, 250);
    mouse("mousemove_relative", 100, 0);
    await until(() => window.bounds, { x: 150, y: 100, width: 450, height: 350 });
    const letGo = once(window, "resized");
    mouse("mouseup", 1);
    await letGo; // else it would follow the next way of the pointer, too
    // This point lies 15 below the top, in the head, so the whole window moves: x from 150 to 250
    // and y from 100 to 150, with its size unchanged.
    await takeHold(window, 210, 115);
    mouse("mousemove_relative", 100, 50);
    await until(() => window.bounds, { x: 250, y: 150, width: 450, height: 350 });
    mouse("mouseup", 1);
    window.destroy();
  });

  test("a page that comes late takes the keyboard from no window that the host has clicked since", async () => {
    const clicked = await probe.open({ x: 100, y: 100 });
    await noteKeys(clicked);
    // This window stands without a page for now, so it can have the focus before there is anything
    // to type into.
    const late = probe.desktop.createWindow({ x: 700, y: 100, width: 500, height: 350 });
    await late.run("0"); // it stands, and has been told to take the focus
    await until(() => late.isFocused, true);
    // The point lies in the first window, which spans 100 to 600 across; the late one begins at
    // 700.
    click(300, 300);
    await until(() => clicked.isFocused, true);
    const loaded = once(late, "loaded");
    late.load(`${probe.origin}/`);
    await loaded;
    await noteKeys(late);
    await sleep(200); // the window system is no part of us
    mouse("key", "a");
    await until(() => clicked.run("keys"), ["a"]);
    // The id has become the window's title. The blank before it matters because systemIdOf
    // compares the end of a line: without it, 2 would also match 12.
    await until(() => systemIdOf(` ${late.id}`) !== "", true);
    // With -i the window is chosen by its number instead of by a part of its title, and -a brings
    // it to the front with the keyboard.
    execFileSync("wmctrl", ["-ia", systemIdOf(` ${late.id}`)]);
    await until(() => late.isFocused, true);
    mouse("key", "b");
    await until(() => late.run("keys"), ["b"]);
    clicked.destroy();
    late.destroy();
  });

  test("when pages die together, the window that waits for its use is one of them and still opens", async () => {
    const window = (await probe.open({ show: false })) as Window;
    const { browser } = (await window.session()).chromium;
    // The waiting window is a page at about:blank that is not the target of the opened one. It has
    // to exist before the kill, or the test would miss the case it is about.
    const waits = async () => {
      const { targetInfos } = await browser.send("Target.getTargets");
      return targetInfos.some(
        ({ type, url, targetId }) =>
          type === "page" && url === "about:blank" && targetId !== window.targetId,
      );
    };
    await until(waits, true);
    // The folder in the command line limits this to page processes of this probe's Chromium; those
    // of its extension are spared.
    const isPage = (command: string) =>
      ["--type=renderer", probe.folder].every((sign) => command.includes(sign)) &&
      !command.includes("--extension-process");
    for (const pid of findCommands(isPage)) tell(pid, "SIGKILL");
    // The waiting window has died with the others, so opening must not depend on it.
    const next = await probe.open({ show: false });
    next.destroy();
    window.destroy();
  });

  test("neither a stopped key nor one that composes Chinese reaches the page", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    window.setStoppedKeys(["ctrl+shift+i"]);
    // The listener captures at the window, ahead of those on elements within the page, and so
    // notes a key that gets through even if something further down stops it.
    await window.run(
      `globalThis.keys = []; addEventListener("keydown", (event) => keys.push(event.key), true); 0`,
    );
    const key = once(window, "key");
    window.focus();
    await until(() => window.isFocused, true);
    mouse("key", "ctrl+shift+i");
    // xdotool presses plain keys, so the event of an input method is made by hand, with the mark
    // that it is composing.
    const composing = `new KeyboardEvent("keydown", { key: "b", isComposing: true })`;
    await window.run(`document.body.dispatchEvent(${composing})`);
    mouse("key", "a");
    expect(await key).toEqual(["ctrl+shift+i", false]);
    // Control and Shift may reach the page; their names are longer than one letter and are
    // filtered out. The "a" that follows proves that ordinary keys do arrive.
    await until(() => window.run("keys.filter((key) => key.length === 1)"), ["a"]);
    window.destroy();
  });

  test("a modal child keeps the mouse from its parent, unless that asks the host", async () => {
    const parent = await probe.open({ x: 100, y: 100 });
    const child = await probe.open({ x: 700, y: 300, parent, modal: true });
    for (const window of [parent, child])
      await window.run(`globalThis.clicks = 0; addEventListener("click", () => clicks++); 0`);
    /** Until the child has felt it: its click comes after the parent's, had that got one. */
    const pressBoth = async () => {
      await parent.run("0"); // it has been told whether it may be pressed
      await child.run("clicks = 0");
      await until(async () => {
        // The first point lies in the parent, which spans 100 to 600 across, and the second in the
        // child, which spans 700 to 1200. Both are pressed again until the child has counted a
        // click.
        click(200, 300);
        click(900, 450);
        return Number(await child.run("clicks")) > 0;
      }, true);
    };
    await pressBoth();
    expect(await parent.run("clicks")).toBe(0);
    expect(shownWindows()).toBe(2);
    // While the parent asks something that lies over all, the child is hidden and the parent can
    // be pressed despite its modal child.
    await parent.run(`host.post("desktop:cover", ${OVER_ALL})`);
    await until(shownWindows, 1);
    await parent.run("0"); // it may be pressed again
    click(202, 302);
    await until(() => parent.run("clicks"), 1);
    await parent.run(`host.post("desktop:cover", ${UNCOVERED})`);
    await until(shownWindows, 2);
    // one question after the other: the window system is still busy with the first
    for (const pause of Array.from({ length: 30 }, (_, step) => 8 * step)) {
      // Each step asks twice and ends uncovered. The pause after a question grows from 0 to 232 ms
      // in steps of 8, so the next one meets the window system at different stages of bringing the
      // child back. In the end both windows have to be there.
      for (const asks of [true, false, true, false]) {
        await parent.run(`host.post("desktop:cover", ${asks ? OVER_ALL : UNCOVERED})`);
        await sleep(asks ? 50 : pause);
      }
      await until(shownWindows, 2);
    }
    // The count of 1 comes from the press during the question. It must not grow here: the child
    // keeps the mouse from its parent again.
    await pressBoth();
    expect(await parent.run("clicks")).toBe(1);
    child.destroy();
    await once(child, "closed");
    // With the child gone the parent may be pressed, but perhaps not at once, so the click is
    // repeated.
    await until(async () => {
      click(201, 301);
      return Number(await parent.run("clicks")) > 1;
    }, true);
    parent.destroy();
  });

  test("after a question the host writes on where he was, also in another program, and what is in the task bar stays there", async () => {
    const parent = await probe.open({ x: 100, y: 100 });
    const child = await probe.open({ x: 700, y: 300, parent });
    const ask = async (asks: boolean) => {
      await parent.run(`host.post("desktop:cover", ${asks ? OVER_ALL : UNCOVERED})`);
      await child.processId(); // what it has to do is done
    };
    await until(() => child.isFocused, true);
    // During the question the keyboard goes to the parent, which asks it. Afterwards it has to
    // return to the child, where the host was.
    await ask(true);
    await until(() => parent.isFocused, true);
    await ask(false);
    await until(() => child.isFocused, true);

    // The entry field of another program takes the keyboard away from both windows.
    const other = spawn("zenity", ["--entry", "--title=other"]);
    onTestFinished(() => void other.kill());
    await until(activeTitle, "other");
    await until(() => [parent, child].some(({ isFocused }) => isFocused), false); // the program knows it, too
    await ask(true);
    await until(shownWindows, 1);
    await ask(false);
    await until(shownWindows, 2);
    // The child is brought back when the question ends, but it must not come up in front of the
    // other program.
    await until(topTitle, "other");
    await sleep(300); // the window system is no part of us
    expect([activeTitle(), topTitle()]).toEqual(["other", "other"]);

    parent.minimize();
    await until(() => [parent, child].every(({ isMinimized }) => isMinimized), true);
    // A question that comes and goes while both are in the task bar must bring neither of them
    // back nor take the keyboard.
    await ask(true);
    await ask(false);
    await sleep(300);
    expect([parent.isMinimized, child.isMinimized, activeTitle()]).toEqual([true, true, "other"]);
    parent.destroy();
  });

  test("a window is minimised without the one that it stands over, and still goes with that", async () => {
    const parent = await probe.open({ x: 100, y: 100 });
    const child = await probe.open({ x: 700, y: 100, parent });
    const minimized = () => [parent, child].map(({ isMinimized }) => isMinimized);
    child.minimize();
    await until(minimized, [false, true]);
    await sleep(300); // the window system is no part of us
    // The state is looked at again after the pause, because a wrong change of the parent could
    // come late.
    expect(minimized()).toEqual([false, true]);
    child.restore();
    await until(minimized, [false, false]);
    parent.minimize();
    await until(minimized, [true, true]);
    parent.destroy();
  });

  test("what the host opens from something that has taken the page's place comes before it, until he is asked", async () => {
    const parent = await probe.open({ x: 100, y: 100 });
    const before = await probe.open({ x: 700, y: 100, parent });
    const cover = (kind: PageCover["kind"]) =>
      parent.run(`host.post("desktop:cover", ${coverOf(kind)})`);
    // What "stays" hides the window that was open before it, which leaves only the parent.
    await cover("stays");
    await until(shownWindows, 1);
    // Opened later, this window is displayed in front: 2. A question hides it as well: 1. When the
    // question ends only this one returns, so 2 again, until the host asks for the earlier one: 3.
    const after = await probe.open({ x: 700, y: 500, parent });
    await until(shownWindows, 2);
    await cover("asks");
    await until(shownWindows, 1);
    await cover("stays");
    await until(shownWindows, 2);
    before.show(); // he asks for it again
    await until(shownWindows, 3);
    await cover("none");
    await until(() => after.isFocused || before.isFocused, true);
    await until(shownWindows, 3);
    // one of its own, by a menu that closes while it comes up
    const own = probe.desktop.createWindow({ width: 300, height: 200, show: false });
    await cover("asks");
    await until(shownWindows, 1);
    // It is shown while the question still lies over all, and the question ends right after. The
    // window must get the keyboard and still have it later, instead of losing it to one that had
    // it earlier.
    own.show();
    await cover("none");
    await until(() => own.isFocused, true);
    await sleep(300);
    expect(own.isFocused).toBe(true);
    own.destroy();
    // a menu at the left covers none of them
    await parent.run(`host.post("desktop:cover", ${coverOf("asks", 2100)})`);
    // The area ends 100 to the right of the parent's left edge, while the other two begin 600 to
    // the right of it. That nothing is hidden cannot be awaited, hence the pause before the count.
    await sleep(300);
    expect(shownWindows()).toBe(3);
    parent.destroy();
  });

  test("a window is drawn again when what draws it hangs", async () => {
    const window = await probe.open();
    // The browser calls back only when it is about to draw a frame, so this completes as long as
    // drawing goes on.
    const drawn = () =>
      window.run("new Promise((resolve) => requestAnimationFrame(() => resolve(true)))");
    await drawn();
    const signs = ["--type=gpu-process", `--user-data-dir=${probe.folder}`];
    const [pid] = findCommands((command) => signs.every((sign) => command.includes(sign)));
    // The process is stopped and not killed: it still exists, so its end cannot give it away, and
    // only the missing frames can.
    process.kill(pid!, "SIGSTOP");
    await until(async () => {
      await drawn(); // what it has drawn already still comes
      return probe.problems.join().includes("nothing is drawn any more");
    }, true);
    expect(await drawn()).toBe(true);
    // This problem was provoked on purpose, so it is taken off the list that the following tests
    // share.
    probe.problems.length = 0;
    window.destroy();
  });

  test("a double click that answers a dialog does not reach what lay beneath it", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    await window.run(`globalThis.clicks = 0;
      document.body.innerHTML = '<div role="dialog" style="position: fixed; inset: 0"></div>';
      document.body.firstChild.onclick = ({ target }) => target.remove();
      document.onclick = () => clicks++; 0`);
    // The first click removes the dialog and still reaches the document, as an event's path is
    // fixed when it starts: one click, no child left. The second comes 100 ms later, when nothing
    // covers the body, and would make it two; it has to be swallowed.
    mouse("mousemove", 300, 250, "click", "--repeat", 2, "--delay", 100, 1);
    const answered = () => window.run("[clicks, document.body.childElementCount]");
    await until(answered, [1, 0]);
    await sleep(700); // the next press is one of its own
    expect(await answered()).toEqual([1, 0]);
    mouse("click", 1);
    await until(() => window.run("clicks"), 2);
    window.destroy();
  });

  test("a question that comes while the host writes is not answered by his next space, and he writes on after it", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    // interrupt focuses an element, lets a question take the focus, sends a space to its button
    // and removes the question. dispatchEvent gives false when the key was stopped, so [false,
    // "input"] means that the space did not answer and the field got the focus back.
    await window.run(`document.body.innerHTML = "<input><button>before</button>";
      globalThis.ask = async (mark = "asks") => {
        const question = document.createElement("div");
        question.dataset.overPage = mark;
        question.innerHTML = "<button>yes</button>";
        document.body.append(question);
        await undefined;
        question.firstChild.focus();
        return question;
      };
      globalThis.interrupt = async (place, mark) => {
        document.querySelector(place).focus();
        const question = await ask(mark);
        const space = new KeyboardEvent("keydown", { key: " ", bubbles: true, cancelable: true });
        const answers = question.firstChild.dispatchEvent(space);
        question.remove();
        await undefined;
        return [answers, document.activeElement.localName];
      };
      addEventListener("message", ({ data }) => { globalThis.field = data; });
      0`);
    await until(() => window.isFocused, true);
    await until(() => window.run("interrupt('input')"), [false, "input"]);
    // Someone on a button is not writing: the space goes through, and the focus is not given back.
    await until(() => window.run("interrupt('button')"), [true, "body"]);
    // he has left the field whose list it was
    await until(() => window.run("interrupt('input', 'opened')"), [true, "body"]);
    const other = await probe.open({ x: 700, y: 300, parent: window });
    await until(() => other.isFocused, true);
    // The host may now be writing in the other window, so the space is stopped although no field
    // of this page had the focus.
    await until(() => window.run("interrupt('button')"), [false, "body"]);
    other.destroy();

    const endService = await frameService(
      window,
      "inset: 60px 0 0; width: 100%; height: 290px",
      `<input style="position: fixed; inset: 0"><script>
        for (const type of ["focusin", "focusout"])
          addEventListener(type, () => parent.postMessage(type, "*"));
      </script>`,
    );
    await until(() => {
      click(300, 300); // the frame may not be drawn yet
      return window.run("field");
    }, "focusin");
    // The field now lies in a frame of another site, so the test learns only from the frame's
    // messages that the question takes the keyboard and that the field gets it back.
    await window.run("ask().then((question) => { globalThis.question = question; })");
    await until(() => window.run("field"), "focusout");
    await window.run("question.remove()");
    await until(() => window.run("field"), "focusin");
    endService();
    window.destroy();
  });

  test("a maximised window comes back from the task bar as it was, and is restored after that", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    window.maximize();
    await until(() => window.run("innerWidth > 1800"), true);
    window.minimize();
    await until(() => window.isMinimized, true);
    // Activating the window by its title stands for the click in the task bar. It has to come back
    // maximised, while the size from before, 500 wide, is kept for restore.
    execFileSync("wmctrl", ["-a", "probe"]);
    await until(() => window.isMaximized, true);
    window.restore();
    await until(() => window.run("innerWidth"), 500);
    window.destroy();
  });

  test("links in frames of the service are followed outside, and the browser's keys and menu do nothing there", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    // The mark lives in this document only and would be gone after a reload. The guard agrees to
    // closing, so it would not be what keeps the window open when a key tries to close it.
    await window.run(`guardClosing(() => true); globalThis.same = true;
      addEventListener("message", ({ data }) => { globalThis.chosen = data; }); 0`);
    const endService = await frameService(
      window,
      "inset: 60px 0 0; width: 100%; height: 200px",
      `<a href="https://example.com/help" target="_blank"
          onclick="navigator.clipboard.writeText('x').then(() => parent.postMessage('copied', '*'))">help</a>
        <input type="file" style="position: fixed; inset: 140px 0 0; height: 60px"
          onchange="parent.postMessage(files[0].name, '*')">`,
    );
    await until(() => {
      // The frame spans 160 to 360 down the screen, with the link at its top and the file field
      // from 300 on. This point hits neither and only gives the frame the keyboard.
      click(200, 260); // the frame may not be drawn yet
      return window.run("document.activeElement.tagName");
    }, "IFRAME");
    const asked = once(probe.desktop, "open-address");
    click(120, 178);
    expect((await asked)[0]).toBe("https://example.com/help");
    // The click on the link also writes to the clipboard, and the message comes only if that was
    // allowed.
    await until(() => window.run("globalThis.chosen"), "copied");
    const useSystems = answerChoosers(probe);
    click(150, 330);
    await until(() => window.run("globalThis.chosen"), "chooser");
    useSystems();
    // Among these are the browser's keys for reloading, full screen, zoom and its task manager.
    // The frame has the keyboard, so the page itself does not see them first.
    for (const key of ["F5", "ctrl+r", "F11", "ctrl+shift+equal", "shift+Escape"])
      mouse("key", key);
    // Button 4 is the wheel turned upwards, which zooms a page while ctrl is held. The inner width
    // would no longer be 500 then.
    mouse("keydown", "ctrl", "click", 4, "keyup", "ctrl");
    await sleep(500);
    expect(window.isDestroyed).toBe(false);
    expect(execFileSync("wmctrl", ["-l"]).toString()).not.toContain("Chromium");
    expect(await window.run("[same, innerWidth]")).toEqual([true, 500]);
    const offersMenu = `["p", "input"].map((tag) => document.body.appendChild(document.createElement(tag))
      .dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true })))`;
    expect(await window.run(offersMenu)).toEqual([false, true]); // only where there is text to paste
    endService();
    window.destroy();
  });

  test("a frame of the service leaves the window its edges, and the keys that it has no use for", async () => {
    const window = await probe.open({ x: 100, y: 100 });
    const endService = await frameService(
      window,
      "inset: 60px 0 0; width: 100%; height: 290px",
      `<input style="position: fixed; inset: 0 0 auto; height: 60px">
        <ol style="position: fixed; inset: 60px 0 0; margin: 0; overflow: auto">${"<li>".repeat(99)}</ol>
        <script>
          onkeydown = ({ key }) => key !== "u"; // false: it has used it
          for (const type of ["focusin", "focusout"])
            addEventListener(type, () => parent.postMessage(type, "*"));
        </script>`,
    );
    // The page notes each key that reaches it, both pressed and released, and makes use of "t"
    // alone by preventing its default.
    await window.run(`globalThis.keys = []; globalThis.field = "";
      addEventListener("message", ({ data }) => { globalThis.field = data; });
      for (const type of ["keydown", "keyup"])
        addEventListener(type, (event) => {
          keys.push(type + event.key);
          if (event.key === "t") event.preventDefault();
        });
      0`);
    await until(() => {
      click(300, 180); // the frame may not be drawn yet
      return window.run("field");
    }, "focusin");
    // This key goes into the frame's field, so it is of use there and must not appear in the
    // page's list.
    mouse("key", "a");
    click(300, 300);
    await until(() => window.run("field"), "focusout");
    // The frame's own handler uses "u", and Down scrolls the list, so neither may come through.
    // "b" is of no use there and arrives, and ctrl+t arrives as Control and then t.
    for (const key of ["u", "Down", "b", "ctrl+t"]) mouse("key", key); // by the second it scrolls
    const pressed = ["b", "Control", "t"].map((key) => `keydown${key}`);
    await until(
      async () =>
        ((await window.run("keys")) as string[]).filter((key) => key.startsWith("keydown")),
      pressed,
    );
    // the key that was of use here has brought the keyboard back
    await until(() => window.run("document.activeElement.tagName"), "BODY");
    const released = () =>
      window.run("['Control', 't'].every((key) => keys.includes('keyup' + key))");
    // The releases have to come through as well, or the page would take Control for still pressed.
    await until(released, true);

    // The point is two inside the lower right corner at 600, 450, where the frame lies, too, yet
    // the window's edge has to win. Moving by 50 and 20 gives 550 by 370 with the place unchanged.
    await takeHold(window, 598, 448);
    mouse("mousemove_relative", 50, 20);
    await until(() => window.bounds, { x: 100, y: 100, width: 550, height: 370 });
    mouse("mouseup", 1);
    endService();
    window.destroy();
  });

  test("a link to a file that is missing leaves the page and its window alone", async () => {
    const service = createServer((_, response) => response.writeHead(404).end("gone"));
    await new Promise<void>((resolve) => {
      service.listen(0, "127.0.0.1", resolve);
    });
    const { port } = service.address() as AddressInfo;
    const window = await probe.open({ x: 100, y: 100 });
    await window.run("guardClosing(() => true); globalThis.same = true; 0");
    const request = { address: `http://localhost:${port}/x`, folder: probe.folder, from: window };
    // The download must fail with an error and not take the window to the answer. The mark that is
    // still there afterwards proves that the document was not replaced.
    await expect(probe.desktop.download(request)).rejects.toThrow("did not start");
    expect(window.isDestroyed).toBe(false);
    expect(await window.run("same")).toBe(true);
    service.close();
    window.destroy();
  });

  test("a file field asks in the system's own window", async () => {
    const useSystems = answerChoosers(probe);
    const window = await probe.open({ x: 100, y: 100 });
    await window.run(`(() => {
      const field = Object.assign(document.createElement("input"), { type: "file" });
      field.style = "position: fixed; inset: 60px 0 0; width: 100%; height: 200px";
      document.body.append(field);
      // it can be pressed once it is drawn
      return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    })()`);
    // The field spans 160 to 360 down the screen, so the click lands in it and the script of
    // answerChoosers supplies the file.
    click(150, 260);
    await until(() => window.run("document.querySelector('input').files[0]?.name"), "chooser");

    // it stays in front of the window that waits for it
    useSystems();
    click(150, 260);
    await until(() => systemIdOf("选择文件") !== "", true);
    // The property names the window that a dialog belongs to. The two tools may pad the
    // hexadecimal number differently, as in 0x01200003 and 0x1200003, so both sides are compared
    // as numbers.
    const parent = () =>
      Number(
        /0x\w+/.exec(
          execFileSync("xprop", ["-id", systemIdOf("选择文件"), "WM_TRANSIENT_FOR"]).toString(),
        ),
      );
    await until(parent, Number(systemIdOf("probe")));
    execFileSync("wmctrl", ["-c", "选择文件"]);
    window.destroy();
  });

  test("a window stays within reach when the screen becomes smaller, and goes back with it", async () => {
    const sizes = { width: 600, height: 300, minWidth: 500 };
    const window = await probe.open({ x: 1300, y: 700, ...sizes });
    const large = await probe.open({ x: 200, y: 60, width: 1500, height: 600, minWidth: 1400 });
    // The first value is the pixel clock; four for the width and four for the height follow. The
    // first of each four, 1280 and 720, is the visible size.
    const small = ["40", "1280", "1300", "1320", "1400", "720", "730", "740", "750"];
    execFileSync("xrandr", ["--newmode", "small", ...small]);
    execFileSync("xrandr", ["--addmode", "screen", "small"]);
    execFileSync("xrandr", ["--output", "screen", "--mode", "small"]);
    try {
      // 600 by 300 fits the small screen, so the window is only moved: 1280 - 600 = 680 and 720 -
      // 300 = 420.
      await until(() => placesOfWindows().includes(" 680  420  600  300 "), true);
      // 1500 is wider than the screen, so this window goes to the left edge and shrinks to 1280,
      // even below its minimum of 1400. Its lower edge, 60 + 600 = 660, fits, so y and height
      // stay.
      await until(() => placesOfWindows().includes(" 0    60   1280 600 "), true);
      expect(probe.desktop.screen.primary.workArea).toMatchObject({ width: 1280, height: 720 });
    } finally {
      // The screen is shared by all tests, so it gets its size back even when a check fails.
      execFileSync("xrandr", ["--output", "screen", "--mode", "1920x1080"]);
    }
    // Both windows have to return to the places and sizes from before, not merely stay within the
    // larger screen.
    await until(() => placesOfWindows().includes(" 1300 700  600  300 "), true);
    await until(() => placesOfWindows().includes(" 200  60   1500 600 "), true);
    // The minimum had to give way on the small screen; afterwards the one that was asked for has
    // to hold.
    expect(large.minimumSize.width).toBe(1400);
    for (const each of [window, large]) each.destroy();
  });
});
