import type { Uuid } from "#platform/media/programme/programme.ts";

/** What a page can have from the engine without main in between. */
export type Wish =
  /** The picture of a display in the programme: `ToSurface` and `FromSurface` on the port. */
  | { display: Uuid }
  /** A source's own picture, before or after its filters: the same on the port. */
  | { source: Uuid; filtered: boolean }
  /**
   * The levels of everything that can be heard: `Levels` on the port, some 20 times a second, as long as
   * messages on it say that they are read.
   */
  | { levels: true }
  /** `Standstill` on the port when nothing leaves the machine for seconds, and when that is over. */
  | { standstill: true };

/**
 * A port to the running engine. Only while `Running.engine` is not 0, and anew whenever that changes:
 * ports do not tell that the other side has died.
 */
export function askEngine(wish: Wish): MessagePort {
  const { port1, port2 } = new MessageChannel();
  brokerPort().postMessage(wish, [port2]);
  return port1;
}

/** The engine's own port to the broker; the pages' wishes arrive on it, each with a port. */
export function openBroker(): MessagePort {
  const port = brokerPort();
  port.postMessage("engine");
  return port;
}

function brokerPort(): MessagePort {
  // written in one piece, so that the build finds the worker
  return new SharedWorker(new URL("./worker.ts", import.meta.url), {
    type: "module",
    name: "broker",
  }).port;
}
