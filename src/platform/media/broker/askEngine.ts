import type { Wish } from "#platform/media/broker/wish.ts";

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
