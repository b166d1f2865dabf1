/** The part of the package that we use; it brings no types. */
declare module "x11" {
  interface Pointer {
    rootX: number;
    rootY: number;
    keyMask: number;
  }
  interface XEvent {
    name: string;
    wid: number;
    width: number;
    atom?: number;
    overrideRedirect?: boolean | number;
  }
  type Reply<Value> = (error: Error | null, value: Value) => void;

  export interface Shape {
    Kind: { Bounding: number; Clip: number; Input: number };
    Op: { Set: number };
    Rectangles(
      op: number,
      kind: number,
      window: number,
      x: number,
      y: number,
      rectangles: number[][],
    ): void;
    Mask(op: number, kind: number, window: number, x: number, y: number, bitmap: number): void;
  }
  export interface Composite {
    Redirect: { Automatic: number };
    RedirectWindow(window: number, way: number): void;
  }
  export interface Client {
    /** Those that it has asked for. */
    atoms: Record<string, number>;
    AllocID(): number;
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void;
    ChangeProperty(
      mode: number,
      window: number,
      name: number,
      type: number,
      units: number,
      data: Buffer,
    ): void;
    GetProperty(
      remove: number,
      window: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      reply: Reply<{ data: Buffer }>,
    ): void;
    ChangeWindowAttributes(window: number, attributes: Record<string, number>): void;
    CreateWindow(...args: (number | Record<string, number>)[]): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    DeleteProperty(window: number, name: number): void;
    ReparentWindow(window: number, parent: number, x: number, y: number): void;
    SendEvent(destination: number, propagate: boolean, mask: number, event: Buffer): void;
    QueryPointer(window: number, reply: Reply<Pointer>): void;
    GetGeometry(drawable: number, reply: Reply<{ width: number; height: number }>): void;
    /** `mapState` is 2 for a window that is to be seen. */
    GetWindowAttributes(window: number, reply: Reply<{ mapState: number }>): void;
    require(extension: "composite", reply: Reply<Composite>): void;
    require(extension: "shape", reply: Reply<Shape>): void;
    on(event: "event", listener: (event: XEvent) => void): void;
    on(event: "error" | "end", listener: (error: unknown) => void): void;
    /** Until its end nobody else is served. */
    GrabServer(): void;
    terminate(): void;
  }
  export interface Display {
    client: Client;
    screen: { root: number; pixel_width: number; pixel_height: number }[];
  }
  const x11: { createClient(reply: Reply<Display>): void };
  export default x11;
}
