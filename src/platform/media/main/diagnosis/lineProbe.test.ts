/*
 * Probes a small local server under a clock that moves only when the test says so, which makes the
 * measured times exact.
 */
import { type AddressInfo, createServer } from "node:net";

import { expect, test, vi } from "vitest";

import { probeLine } from "#platform/media/main/diagnosis/lineProbe.ts";

const GREETING = 1537;

test("a line's speed shows in how long it takes until the server has everything", async () => {
  let [now, time] = [0, 0];
  vi.spyOn(performance, "now").mockImplementation(() => now);
  const server = createServer((socket) => {
    let received = 0;
    socket.on("error", () => {});
    socket.on("data", (data) => {
      const before = received;
      received += data.length;
      // 3073 bytes, just what the probe awaits before it sends its load.
      if (before < GREETING && received >= GREETING) socket.write(Buffer.alloc(2 * GREETING - 1));
      if (before < 60_000 && received >= 60_000) {
        // Before the answer, so that the probe's timing includes it.
        now += time;
        socket.write("done");
      }
    });
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const address = `rtmp://127.0.0.1:${(server.address() as AddressInfo).port}/live/key`;

  expect(await probeLine(address)).toMatchObject({ isReached: true, speed: undefined });
  time = 800;
  // No delay means no waits to subtract: 8000 * 60000 / 800 = 600000.
  expect(await probeLine(address)).toMatchObject({ delay: 0, speed: 600_000 });
  server.close();
  expect(await probeLine(address)).toEqual({ isReached: false });
  vi.restoreAllMocks();
});
