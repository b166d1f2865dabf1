/*
 * Drives a Line with an event emitter in place of the browser session, and checks that a blocking
 * call held for a document nobody has announced yet is answered once that document says hello. It
 * also checks that a message queued for the document before it is dropped.
 */
import { EventEmitter } from "node:events";

import { expect, test, vi } from "vitest";

import { encode } from "#platform/desktop/codec.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import { Line } from "#platform/desktop/main/line.ts";
import type { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { BINDING } from "#platform/desktop/protocol.ts";

test("a page that waits for an answer before main has heard of it gets it", async () => {
  const news = new EventEmitter();
  const tell = vi.fn();
  const session = Object.assign(news, { targetId: "page", send: () => Promise.resolve({}), tell });
  const stores = { onChange: () => () => {}, since: () => [] };
  const line = new Line(
    session as unknown as Session,
    "http://localhost",
    stores as unknown as StoreFiles,
    { heard() {}, left() {}, answer: (channel) => `${channel}!` },
  );
  await line.open();
  const loads = (id: number, document: string) => {
    const auxData = { isDefault: true, frameId: "page" };
    const context = { id, uniqueId: String(id), origin: "http://localhost", auxData };
    news.emit("Runtime.executionContextCreated", { context });
    const payload = encode({ hello: document, seq: 0 });
    news.emit("Runtime.bindingCalled", { name: BINDING, executionContextId: id, payload });
  };
  loads(1, "before");
  const reply = vi.fn();
  // The current document is still "before", so nothing is released. With `sent: 1` the call needs
  // one message from "next", and the hello itself is that one.
  line.hold({ document: "next", sent: 1, seq: 0, channel: "ask", args: [] }, reply);
  expect(reply).not.toHaveBeenCalled();
  // This only queues: the flush comes with setImmediate, and by then the new context has emptied
  // the queue.
  line.send("late", []);
  loads(2, "next");
  await expect.poll(() => reply).toHaveBeenCalledWith({ value: "ask!", changes: [] });
  expect(tell).not.toHaveBeenCalled(); // what was meant for the first document is not for the next
});
