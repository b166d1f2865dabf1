/**
 * Starts the worker that finds faces; it answers through the port. Only a page can: what a worker of a worker
 * asks for is not known as the page's own.
 */
export function startFinder(port: MessagePort): Worker {
  const worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
  worker.postMessage("port", [port]);
  return worker;
}
