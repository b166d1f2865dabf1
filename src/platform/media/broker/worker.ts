// Introduces pages to the engine. A SharedWorker that the engine starts in its own process; pages come
// only once an engine runs, else the broker would live in a page's process and die with it.
import type { Wish } from "#platform/media/broker/wish.ts";

const scope = self as unknown as SharedWorkerGlobalScope;
let engine: MessagePort | undefined;

scope.addEventListener("connect", ({ ports: [port] }) => {
  if (!port) return;
  port.addEventListener("message", ({ data, ports }: MessageEvent<Wish | "engine">) => {
    if (data === "engine") engine = port;
    else engine?.postMessage(data, [...ports]);
  });
  port.start();
});
