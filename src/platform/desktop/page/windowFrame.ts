import { describeCovers, findCovers, isQuestion } from "#platform/desktop/page/overPage.ts";
import { noteMinimized } from "#platform/desktop/page/seen.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { PressedKey } from "#platform/desktop/protocol.ts";

/**
 * What a page does for its window, which has no frame of its own: it is moved by the page's regions
 * marked `data-drag`, sized by its edges and closed by the page's leave.
 */

/** So near to the edge the pointer takes hold of it. */
const EDGE = 5;
const PRESSED =
  "a, button, input, select, textarea, [role=button], [role=menuitem], [data-no-drag]";

export type Edge = "n" | "s" | "e" | "w" | "ne" | "nw" | "se" | "sw";

/** What a press of the mouse consists of. */
const PRESSES = ["pointerdown", "mousedown", "pointerup", "mouseup", "click", "dblclick"] as const;
const DOUBLE = { within: 500, near: 5 };
/** Where the host writes; a frame does not tell what he does there. */
const WRITTEN = "input, textarea, iframe";
/** In milliseconds: a menu takes its place once it is in the page. */
const PLACED_AFTER = 50;
/** So many milliseconds without a key, and he has seen what came. */
const PAUSE = 1000;
/** What lies over the page, or a part of it, and goes away when it is answered. */
const LAYER = "[data-over-page], [role=dialog], [role=menu], [role=listbox]";

let pressed: { layer: Element | null; at: number; x: number; y: number } | undefined;
let isDropped = false;

interface WindowState {
  resizable: boolean;
  keys: string[];
  minimized: boolean;
  focused: boolean;
}

let resizable = false;
/** Chromium takes the page of each window for one that has the keyboard. */
let isFocused = true;
let stopped: ReadonlySet<string> = new Set();
let mayClose: (() => boolean | Promise<boolean>) | undefined;

/** Once in every window's page. */
export function serveWindow(): void {
  const edges = coverEdges();
  shell.on("desktop:window", (state) => {
    const now = state as WindowState;
    resizable = now.resizable;
    isFocused = now.focused;
    stopped = new Set(now.keys);
    edges.hidden = !resizable;
    noteMinimized(now.minimized);
  });
  shell.on("desktop:may-close", () => void answerClosing());
  shell.on("desktop:pointer", (x, y) => followPointer(Number(x), Number(y)));
  shell.on("desktop:frame-key", (key) => takeFrameKey(key as PressedKey));
  shell.post("desktop:window-served");

  for (const type of PRESSES) addEventListener(type, dropSecondPress, true);
  addEventListener("pointerdown", takeHold, true);
  addEventListener("pointermove", showEdge, true);
  addEventListener("dblclick", (event) => {
    if (isDragRegion(event)) shell.post("desktop:double-click");
  });
  addEventListener("keydown", leaveToInputMethod, true);
  addEventListener("keydown", dropWritten, true);
  addEventListener("keydown", stopKey, true);
  new MutationObserver(askInFront).observe(document, { childList: true, subtree: true });
  addEventListener("beforeunload", (event) => {
    if (mayClose) event.preventDefault();
  });
}

/** Asked before the window closes; false keeps it open. Returns what ends the guard. */
export function guardClosing(question: () => boolean | Promise<boolean>): () => void {
  mayClose = question;
  shell.post("desktop:guard", true);
  return () => {
    if (mayClose !== question) return;
    mayClose = undefined;
    shell.post("desktop:guard", false);
  };
}

/** Bytes that the scripts of this page hold, and those of the pages in its frames. */
export const heapUsed = () => shell.call("desktop:heap") as Promise<number>;

async function answerClosing(): Promise<void> {
  const agreed = mayClose ? await mayClose() : true;
  if (agreed) shell.post("desktop:close-agreed");
}

let covers: readonly Element[] = [];
let isAsked = false;
let telling: ReturnType<typeof setTimeout> | undefined;
/** Where the host was writing when the question came. */
let interrupted: Element | null = null;
/** When the last key came that may still belong to what the host was writing then. */
let wroteAt = -Infinity;

/** Afterwards the host goes on where he was. */
function askInFront(): void {
  const found = findCovers();
  if (found.length === covers.length && found.every((each) => covers.includes(each))) return;
  covers = found;
  const wasAsked = isAsked;
  isAsked = covers.some(isQuestion);
  clearTimeout(telling);
  const tell = () => shell.post("desktop:cover", describeCovers(covers));
  if (covers.length === 0) tell();
  else telling = setTimeout(tell, PLACED_AFTER);
  const active = document.activeElement;
  if (isAsked === wasAsked) return;
  if (isAsked) {
    interrupted = active?.matches(WRITTEN) ? active : null;
    wroteAt = interrupted || !isFocused ? performance.now() : -Infinity;
  } else if (active === document.body)
    (interrupted as HTMLElement | null)?.focus({ preventScroll: true });
}

/** While Chinese is being composed each key belongs to that, also Enter and Escape: none of ours hears it. */
function leaveToInputMethod(event: KeyboardEvent): void {
  if (event.isComposing) event.stopImmediatePropagation();
}

/** A question that comes while the host writes is not answered by his next space. */
function dropWritten(event: KeyboardEvent): void {
  const hasSeen = pressed !== undefined && pressed.at > wroteAt;
  if (!isAsked || hasSeen || event.timeStamp - wroteAt > PAUSE) return;
  if (!/^( |Enter)$/.test(event.key)) wroteAt = event.timeStamp;
  else if ((event.target as Element).matches("button")) event.preventDefault();
}

/**
 * The second half of a double click is meant for the dialog or menu that the first half has answered. When
 * that has gone the press falls on nothing, and not on what lay beneath. Nor does it do once more what takes its time
 * and then stands there twice: parts of the page with such buttons are marked `data-once`.
 */
function dropSecondPress(event: MouseEvent): void {
  if (event.type === "pointerdown") {
    const { timeStamp: at, clientX: x, clientY: y, target } = event;
    const isSecond =
      pressed !== undefined &&
      at - pressed.at < DOUBLE.within &&
      Math.hypot(x - pressed.x, y - pressed.y) < DOUBLE.near;
    const pointed = target as Element;
    const isDone = pressed?.layer?.isConnected === false || pointed.closest("[data-once]") !== null;
    isDropped = isSecond && isDone;
    if (!isSecond) pressed = { layer: pointed.closest(LAYER), at, x, y };
  }
  // only now does the system say how it counts the press; a press of its own is meant for what is there
  if (event.type === "mousedown" && event.detail < 2) isDropped = false;
  // a click without a press comes from a key
  if (!isDropped || (event.type === "click" && event.detail === 0)) return;
  if (event.type !== "pointerdown") event.preventDefault(); // there it would keep mousedown away
  event.stopImmediatePropagation();
}

function takeHold(event: PointerEvent): void {
  if (event.button !== 0) return;
  const edge = edgeAt(event);
  const { screenX: x, screenY: y } = event; // by the time that main hears of it the mouse may be elsewhere
  if (edge) {
    event.preventDefault();
    event.stopPropagation();
    shell.post("desktop:take-edge", { x, y }, edge);
  } else if (isDragRegion(event)) shell.post("desktop:take-window", { x, y });
}

/**
 * A frame that reaches to the window's edge would take the press there. Four strips and not one ring: whatever
 * lies over the page's middle, cut out or not, takes the wheel from all beneath.
 */
function coverEdges(): HTMLElement {
  const edges = document.createElement("div");
  const sides = [`0 0 auto`, `auto 0 0`, `0 auto 0 0`, `0 0 0 auto`];
  for (const [index, inset] of sides.entries()) {
    const strip = document.createElement("div");
    const thickness = index < 2 ? "height" : "width";
    strip.style.cssText = `position: fixed; inset: ${inset}; ${thickness}: ${EDGE}px; z-index: 2147483647`;
    edges.append(strip);
  }
  edges.hidden = true;
  document.documentElement.append(edges);
  return edges;
}

function showEdge(event: PointerEvent): void {
  const edge = edgeAt(event);
  document.documentElement.style.cursor = edge ? `${edge}-resize` : "";
}

function edgeAt({ clientX, clientY }: PointerEvent): Edge | undefined {
  if (!resizable) return undefined;
  const vertical = clientY < EDGE ? "n" : clientY >= innerHeight - EDGE ? "s" : "";
  const horizontal = clientX < EDGE ? "w" : clientX >= innerWidth - EDGE ? "e" : "";
  return (vertical + horizontal || undefined) as Edge | undefined;
}

function isDragRegion({ target }: Event): boolean {
  return target instanceof Element && !!target.closest("[data-drag]") && !target.closest(PRESSED);
}

function stopKey(event: KeyboardEvent): void {
  const key = keyText(event);
  if (!stopped.has(key)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  shell.post("desktop:key", key, event.repeat);
}

/** It acts as if it had been pressed here; who uses it has the keyboard from then on. */
function takeFrameKey({ type, ...key }: PressedKey): void {
  const frame = document.activeElement ?? document.body;
  const event = new KeyboardEvent(type, { ...key, bubbles: true, cancelable: true });
  if (frame.dispatchEvent(event) || !(frame instanceof HTMLIFrameElement)) return;
  frame.blur();
  focus();
}

/** "ctrl+shift+i": the modifiers in this order, then the key in lower case. */
function keyText(event: KeyboardEvent): string {
  const modifiers = [
    event.ctrlKey && "ctrl",
    event.altKey && "alt",
    event.shiftKey && "shift",
    event.metaKey && "meta",
  ].filter((name) => name !== false);
  return [...modifiers, event.key.toLowerCase()].join("+");
}

/** A window whose clicks fall through gets no mouse: main tells it where the pointer is. */
function followPointer(clientX: number, clientY: number): void {
  const target = document.elementFromPoint(clientX, clientY) ?? document.documentElement;
  target.dispatchEvent(new MouseEvent("mousemove", { clientX, clientY, bubbles: true }));
}
