/*
 * Drives a push through lost and regained lines without ffmpeg or a network. Mocks stand in for
 * the output and the send queue; the tests change the shared `sent` and `queue` objects, move the
 * fake clock and compare the states gathered in `told`. These objects outlive each test, and only
 * `told` is emptied before every one.
 */
import { EventEmitter } from "node:events";

import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { StreamingState } from "#common/streamState.ts";
import { PacketFeed } from "#platform/media/main/packetFeed.ts";
import { Push } from "#platform/media/main/push.ts";

const sent = { sentAt: 0, pictures: 0, dropped: 0, bytes: 0, waiting: 0 };
const told: StreamingState[] = [];
const outputs: (EventEmitter & { isLive: boolean })[] = [];
const ends: string[] = [];
let push: Push;

const queue = { bytes: 0, isCut: false };
// Vitest lifts these mocks above the imports, so the factories may touch this file's constants
// only inside functions and fields that run later.
vi.mock("#platform/system/sendQueue.ts", () => ({ sendQueue: () => queue }));
vi.mock("#platform/media/main/output.ts", () => ({
  Output: class extends EventEmitter {
    figures = sent;
    isLive = true;
    unsaid = 0;
    keepAtMost() {}
    constructor() {
      super();
      outputs.push(this);
    }
    finish() {
      ends.push("sends what it has");
      this.emit("ended");
    }
    kill() {
      ends.push("sends nothing");
      this.emit("ended");
    }
  },
}));

beforeEach(async () => {
  vi.useFakeTimers();
  push = new Push(new PacketFeed(), "push");
  push.on("told", ({ state }) => told.push(state));
  const address = "rtmp://host/live/key";
  push.start({ address, pictureBitrate: () => 1e6, audioBitrate: 1e5, delay: 0 });
  await vi.advanceTimersByTimeAsync(1);
  outputs.at(-1)?.emit("live");
  await send(3);
  // Emptied in place, since the listener pushes into this same array; the states of starting up
  // are not part of what the tests compare.
  told.length = 0;
});
afterEach(() => {
  push.stop();
  vi.useRealTimers();
});

/** So many seconds of pictures, of which ffmpeg tells twice a second. */
async function send(seconds: number): Promise<void> {
  for (let time = 0; time < seconds; time += 0.5) {
    // Stamped before the half second passes, so the last picture is already 500 ms old when this
    // returns.
    sent.sentAt = performance.now();
    await vi.advanceTimersByTimeAsync(500);
  }
}

test("who gives up a dead line reports pictures once more: viewers have them only when several come on end", async () => {
  await vi.advanceTimersByTimeAsync(4000);
  await send(0.5);
  // One report followed by silence must not count as a return: `told` still holds just the
  // disconnect.
  await vi.advanceTimersByTimeAsync(3000);
  const { CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED } = StreamingState;
  expect(told).toEqual([CONNECTION_DISCONNECT]);
  await send(2);
  expect(told).toEqual([CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED]);
});

test("a picture that hardly changes stands still once nobody acknowledges it, though the system takes it", async () => {
  const { CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED } = StreamingState;
  for (let second = 0; second < 5; second++) {
    // Pictures go on being sent, but of 1500 bytes a second 1200 stay queued: 6000 of 7500 after
    // five seconds.
    queue.bytes += 1200;
    sent.bytes += 1500;
    await send(1);
  }
  expect(told).toEqual([CONNECTION_DISCONNECT]);
  queue.bytes = 0;
  await send(3);
  expect(told).toEqual([CONNECTION_DISCONNECT, CONNECTION_CONNECT, STREAMING_STARTED]);
});

test("who leaves while his push connects anew is not seen once more", async () => {
  outputs.at(-1).emit("ended", { text: "reset", final: false });
  await vi.advanceTimersByTimeAsync(1);
  outputs.at(-1).isLive = false;
  // Outputs of earlier tests have left their entries here, too.
  ends.length = 0;
  push.stop();
  expect(ends).toEqual(["sends nothing"]);
  expect(push.isActive).toBe(false);
});
