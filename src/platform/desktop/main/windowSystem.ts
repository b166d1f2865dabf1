import { promisify } from "node:util";

import x11, { type Client, type Shape } from "x11";

/**
 * What only the window system can do: hide a window before it is ever drawn, take its frame away,
 * keep it above others, follow the pointer. Where there is no X11 nobody asks for it.
 */
export interface WindowSystem {
  /** Calls back with each new top-level window, before it is drawn. */
  onWindowCreated(listener: ((window: number) => void) | undefined): void;
  /** Out of sight and at full speed; a parked window was never on the screen. */
  park(window: number): void;
  unpark(window: number, x: number, y: number): void;
  withdraw(window: number): void;
  map(window: number): void;
  activate(window: number): void;
  setFrame(window: number, on: boolean): void;
  setAbove(window: number, on: boolean): void;
  setParent(window: number, parent: number, modal: boolean): void;
  setClickThrough(window: number, on: boolean): void;
  pointer(): Promise<{ x: number; y: number; pressed: boolean }>;
  close(): void;
}

const SUBSTRUCTURE_NOTIFY = 0x80000;
const SUBSTRUCTURE_EVENTS = 0x180000;
const CLIENT_MESSAGE = 33;
const UNMAP_NOTIFY = 18;
const LEFT_BUTTON = 256;

export async function openWindowSystem(): Promise<WindowSystem> {
  const display = await promisify(x11.createClient)();
  const x: Client = display.client;
  const { root } = display.screen[0]!;
  x.on("error", () => {}); // a window may have gone before the request reached the server

  const shape = new Promise<Shape | undefined>((resolve) => {
    x.require("shape", (error, extension) => resolve(error ? undefined : extension));
  });
  const atoms = new Map<string, Promise<number>>();
  const atom = (name: string): Promise<number> => {
    const known = atoms.get(name) ?? promisify(x.InternAtom).call(x, false, name);
    atoms.set(name, known);
    return known;
  };
  const setProperty = async (window: number, name: string, type: string, ...values: number[]) => {
    x.ChangeProperty(0, window, await atom(name), await atom(type), 32, words(values));
  };
  const tellRoot = async (window: number, type: string, ...values: number[]) => {
    const event = Buffer.alloc(32);
    event[0] = CLIENT_MESSAGE;
    event[1] = 32;
    event.writeUInt32LE(window, 4);
    event.writeUInt32LE(await atom(type), 8);
    words(values).copy(event, 12);
    x.SendEvent(root, false, SUBSTRUCTURE_EVENTS, event);
  };
  const setState = async (window: number, on: boolean, name: string) =>
    tellRoot(window, "_NET_WM_STATE", on ? 1 : 0, await atom(`_NET_WM_STATE_${name}`), 0, 1);

  // Never mapped itself, so nothing inside it is ever drawn on the screen.
  const parking = x.AllocID();
  x.CreateWindow(parking, root, 0, 0, 9, 9, 0, 0, 0, 0, { overrideRedirect: 1 });
  x.ChangeWindowAttributes(root, { eventMask: SUBSTRUCTURE_NOTIFY });
  let created: ((window: number) => void) | undefined;
  x.on("event", (event) => {
    if (event.name === "CreateNotify" && !event.overrideRedirect)
      created?.(event.wid1 ?? event.wid);
  });

  return {
    onWindowCreated(listener) {
      created = listener;
    },
    park: (window) => x.ReparentWindow(window, parking, 0, 0),
    unpark: (window, left, top) => x.ReparentWindow(window, root, left, top),
    withdraw(window) {
      x.UnmapWindow(window);
      const event = Buffer.alloc(32);
      event[0] = UNMAP_NOTIFY;
      event.writeUInt32LE(root, 4);
      event.writeUInt32LE(window, 8);
      x.SendEvent(root, false, SUBSTRUCTURE_EVENTS, event);
    },
    map: (window) => x.MapWindow(window),
    activate: (window) => void tellRoot(window, "_NET_ACTIVE_WINDOW", 2, 0, 0),
    setFrame: (window, on) =>
      void setProperty(window, "_MOTIF_WM_HINTS", "_MOTIF_WM_HINTS", 2, 0, on ? 1 : 0, 0, 0),
    setAbove: (window, on) => void setState(window, on, "ABOVE"),
    setParent(window, parent, modal) {
      void setProperty(window, "WM_TRANSIENT_FOR", "WINDOW", parent);
      if (modal) void setState(window, true, "MODAL");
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
      return { x: rootX, y: rootY, pressed: (keyMask & LEFT_BUTTON) !== 0 };
    },
    close: () => x.terminate(),
  };
}

function words(values: readonly number[]): Buffer {
  const buffer = Buffer.alloc(4 * values.length);
  for (const [index, value] of values.entries()) buffer.writeInt32LE(value | 0, 4 * index);
  return buffer;
}
