import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import type { Shape } from "x11";

import { openWindowLine } from "#platform/desktop/main/windowLine.ts";

/**
 * What only the window system can do: hide a window before it is ever drawn, take its frame away,
 * keep it above others, follow the pointer. Where there is no X11 nobody asks for it.
 */
export interface WindowSystem {
  /** Calls back with each new top-level window, before it is drawn. */
  onWindowCreated(listener: ((window: number, width: number) => void) | undefined): void;
  /** Called with the window that has the focus, whenever another one gets it. */
  onFocused(listener: (window: number | undefined) => void): void;
  /** The process that a window says it belongs to. */
  processOf(window: number): Promise<number | undefined>;
  /** Keeps another program's windows above one of ours; false while they are not there. */
  standOver(process: number, window: number): Promise<boolean>;
  /** Called when a window goes into the system's bar and when it comes back, whoever wished it. */
  onMinimized(window: number, listener: (isMinimized: boolean) => void): void;
  /** Out of sight and at full speed; a parked window was never on the screen. */
  park(window: number): void;
  unpark(window: number, x: number, y: number): void;
  withdraw(window: number): Promise<void>;
  map(window: number): void;
  /** When it is mapped next the keyboard stays where it is. */
  keepFromFocus(window: number): void;
  /** The window that has the keyboard stands before all others again. */
  raiseFocused(): void;
  activate(window: number): void;
  /** Must be said before a window is mapped; the window manager forgets it when it is withdrawn. */
  decorate(window: number, decoration: SystemDecoration, isMapped: boolean): void;
  /** No parent of it any more: it can go into the system's bar without that. Completes when that is known. */
  standAlone(window: number): Promise<void>;
  setClickThrough(window: number, on: boolean): void;
  pointer(): Promise<{ x: number; y: number; pressed: boolean }>;
  /** How many of its pixels make one of ours. */
  setScale(scale: number): void;
  close(): void;
}

/** Our windows never have a frame. */
export interface SystemDecoration {
  above: boolean;
  parent: number | undefined;
  modal: boolean;
  /** Held to by the window manager, whose own ways of sizing pass the page by. */
  minimum?: { width: number; height: number } | undefined;
}

/** A colour as `0xrrggbb`. */
export type Pixel = number;

const SUBSTRUCTURE_NOTIFY = 0x80000;
const PROPERTY_CHANGE = 0x400000;
const SUBSTRUCTURE_EVENTS = 0x180000;
/** A window's properties change, it is destroyed. */
const WINDOW_EVENTS = 0x420000;
const CLIENT_MESSAGE = 33;
const UNMAP_NOTIFY = 18;
const LEFT_BUTTON = 256;
/** Its place is as wished (1 and 4), and it has a smallest size (16). */
const SIZE_HINTS = 1 + 4 + 16;
/** For windows whose pixels can be seen through. */
const OPAQUE = 0xff000000;

/** For a window manager that never tells. */
const MANAGED_WITHIN = 1000;
const MANAGED_ASKED_EVERY = 10;

/** What is read of a list: no desktop has so many windows. */
const MOST = 1000;

const ATOMS = [
  "ATOM",
  "CARDINAL",
  "WINDOW",
  "WM_NORMAL_HINTS",
  "WM_SIZE_HINTS",
  "WM_STATE",
  "WM_TRANSIENT_FOR",
  "_MOTIF_WM_HINTS",
  "_NET_ACTIVE_WINDOW",
  "_NET_CLIENT_LIST",
  "_NET_WM_PID",
  "_NET_WM_STATE",
  "_NET_WM_STATE_ABOVE",
  "_NET_WM_STATE_HIDDEN",
  "_NET_WM_STATE_MODAL",
  "_NET_WM_USER_TIME",
] as const;
type Atom = (typeof ATOMS)[number];

/** `background`: what a window shows before Chromium has drawn in it. */
export async function openWindowSystem(background: Pixel = 0): Promise<WindowSystem> {
  const { client: x, root } = await openWindowLine();

  const shape = new Promise<Shape | undefined>((resolve) => {
    x.require("shape", (error, extension) => resolve(error ? undefined : extension));
  });
  // known beforehand: what is said of a window must reach the window manager before it is mapped
  const atoms = Object.fromEntries(
    await Promise.all(
      ATOMS.map(async (name) => [name, await promisify(x.InternAtom).call(x, false, name)]),
    ),
  ) as Record<Atom, number>;
  const setProperty = (window: number, name: Atom, type: Atom, ...values: number[]) =>
    x.ChangeProperty(0, window, atoms[name], atoms[type], 32, words(values));
  const numbersOf = async (window: number, name: Atom): Promise<number[]> => {
    const { data } = await promisify(x.GetProperty).call(x, 0, window, atoms[name], 0, 0, MOST);
    return Array.from({ length: data.length / 4 }, (_, index) => data.readUInt32LE(4 * index));
  };
  const tellRoot = (window: number, type: Atom, ...values: number[]) => {
    const event = Buffer.alloc(32);
    event[0] = CLIENT_MESSAGE;
    event[1] = 32;
    event.writeUInt32LE(window, 4);
    event.writeUInt32LE(atoms[type], 8);
    words(values).copy(event, 12);
    x.SendEvent(root, false, SUBSTRUCTURE_EVENTS, event);
  };

  /**
   * Until the window manager has brought it up, or let go of it. The next wish could be taken for a part of that,
   * and the window would stay away for good.
   */
  const untilManaged = async (window: number, is: boolean) => {
    for (const start = performance.now(); performance.now() - start < MANAGED_WITHIN;) {
      const [state = 0] = await numbersOf(window, "WM_STATE");
      if ((state !== 0) === is) return;
      await sleep(MANAGED_ASKED_EVERY);
    }
  };

  const tellWithdrawn = (window: number) => {
    const event = Buffer.alloc(32);
    event[0] = UNMAP_NOTIFY;
    event.writeUInt32LE(root, 4);
    event.writeUInt32LE(window, 8);
    x.SendEvent(root, false, SUBSTRUCTURE_EVENTS, event);
  };

  // Never mapped itself, so nothing inside it is ever drawn on the screen.
  const parking = x.AllocID();
  x.CreateWindow(parking, root, 0, 0, 9, 9, 0, 0, 0, 0, { overrideRedirect: 1 });
  x.ChangeWindowAttributes(root, { eventMask: SUBSTRUCTURE_NOTIFY | PROPERTY_CHANGE });
  let scale = 1;
  const ownWidth = (width: number) => (width === 1 ? 1 : Math.round(width / scale));
  let created: ((window: number, width: number) => void) | undefined;
  const minimized = new Map<number, { is: boolean; tell: (is: boolean) => void }>();
  const readState = async (window: number) => {
    const state = await numbersOf(window, "_NET_WM_STATE");
    const known = minimized.get(window);
    const is = state.includes(atoms["_NET_WM_STATE_HIDDEN"]);
    if (!known || known.is === is) return;
    known.is = is;
    known.tell(is);
  };
  let focused: ((window: number | undefined) => void) | undefined;
  let active: number | undefined;
  const readFocus = async () => {
    [active] = await numbersOf(root, "_NET_ACTIVE_WINDOW");
    focused?.(active);
  };
  x.on("event", (event) => {
    if (event.name === "CreateNotify" && !event.overrideRedirect)
      created?.(event.wid, ownWidth(event.width));
    else if (event.name === "PropertyNotify" && event.atom === atoms["_NET_WM_STATE"])
      readState(event.wid).catch(() => {}); // it has gone
    else if (event.name === "PropertyNotify" && event.atom === atoms["_NET_ACTIVE_WINDOW"])
      void readFocus();
    else if (event.name === "DestroyNotify") minimized.delete(event.wid);
  });

  const processOf = async (window: number) => (await numbersOf(window, "_NET_WM_PID"))[0];

  return {
    onWindowCreated(listener) {
      created = listener;
    },
    onFocused(listener) {
      focused = listener;
    },
    processOf,
    async standOver(process, window) {
      const others = await numbersOf(root, "_NET_CLIENT_LIST");
      const owners = await Promise.all(
        others.map((other) => processOf(other).catch(() => undefined)), // it has gone
      );
      const found = others.filter((_, index) => owners[index] === process);
      for (const each of found) setProperty(each, "WM_TRANSIENT_FOR", "WINDOW", window);
      return found.length > 0;
    },
    onMinimized(window, tell) {
      minimized.set(window, { is: false, tell });
      x.ChangeWindowAttributes(window, { eventMask: WINDOW_EVENTS });
    },
    park(window) {
      x.ChangeWindowAttributes(window, { backgroundPixel: OPAQUE + background });
      x.ReparentWindow(window, parking, 0, 0);
      // a window manager that was just taking it would keep its place free
      tellWithdrawn(window);
    },
    unpark(window, left, top) {
      x.ReparentWindow(window, root, Math.round(left * scale), Math.round(top * scale));
      // a window manager that had it before it was parked may have taken it off the screen
      x.MapWindow(window);
    },
    async withdraw(window) {
      await untilManaged(window, true);
      x.UnmapWindow(window);
      tellWithdrawn(window);
      await untilManaged(window, false);
    },
    map: (window) => x.MapWindow(window),
    keepFromFocus: (window) => setProperty(window, "_NET_WM_USER_TIME", "CARDINAL", 0),
    raiseFocused() {
      if (active) tellRoot(active, "_NET_ACTIVE_WINDOW", 2, 0, 0);
    },
    activate: (window) => tellRoot(window, "_NET_ACTIVE_WINDOW", 2, 0, 0),
    decorate(window, { above, parent, modal, minimum }, isMapped) {
      setProperty(window, "_MOTIF_WM_HINTS", "_MOTIF_WM_HINTS", 2, 0, 0, 0, 0);
      if (parent !== undefined) setProperty(window, "WM_TRANSIENT_FOR", "WINDOW", parent);
      if (minimum) {
        const [width, height] = [minimum.width, minimum.height].map((length) =>
          Math.round(length * scale),
        ) as [number, number];
        const hints = [SIZE_HINTS, 0, 0, 0, 0, width, height, ...Array<number>(11).fill(0)];
        setProperty(window, "WM_NORMAL_HINTS", "WM_SIZE_HINTS", ...hints);
      }
      const states = [
        ...(above ? [atoms["_NET_WM_STATE_ABOVE"]] : []),
        ...(modal ? [atoms["_NET_WM_STATE_MODAL"]] : []),
      ];
      if (!isMapped) setProperty(window, "_NET_WM_STATE", "ATOM", ...states);
      else for (const state of states) tellRoot(window, "_NET_WM_STATE", 1, state, 0, 1);
    },
    async standAlone(window) {
      x.DeleteProperty(window, atoms["WM_TRANSIENT_FOR"]);
      await numbersOf(window, "WM_TRANSIENT_FOR");
    },
    setClickThrough(window, on) {
      void shape.then((extension) => {
        if (!extension) return;
        const { Kind, Op } = extension;
        if (on) extension.Rectangles(Op.Set, Kind.Input, window, 0, 0, []);
        else extension.Mask(Op.Set, Kind.Input, window, 0, 0, 0);
      });
    },
    async pointer() {
      const { rootX, rootY, keyMask } = await promisify(x.QueryPointer).call(x, root);
      return { x: rootX / scale, y: rootY / scale, pressed: (keyMask & LEFT_BUTTON) !== 0 };
    },
    setScale(given) {
      scale = given;
    },
    close: () => x.terminate(),
  };
}

function words(values: readonly number[]): Buffer {
  const buffer = Buffer.alloc(4 * values.length);
  for (const [index, value] of values.entries()) buffer.writeInt32LE(value | 0, 4 * index);
  return buffer;
}
