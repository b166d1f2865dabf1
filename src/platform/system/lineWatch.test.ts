import { spawn } from "node:child_process";
import { once } from "node:events";
import { type AddressInfo, createServer, type Socket } from "node:net";

import { expect, onTestFinished, test } from "vitest";

import { LineWatch } from "#platform/system/lineWatch.ts";

const SENT = 8_000_000;

test.each(["127.0.0.1", "::1"])(
  "what waits for the other side, and what it has got, is seen at %s",
  async (address) => {
    const server = createServer({ pauseOnConnect: true }).listen(0, address);
    onTestFinished(() => void server.close());
    await once(server, "listening");
    const { port } = server.address() as AddressInfo;
    const script = `require("net").connect(${port}, "${address}").write(Buffer.alloc(${SENT}))`;
    const sender = spawn(process.execPath, ["-e", script], { stdio: "ignore" });
    onTestFinished(() => void sender.kill());
    const [receiver] = (await once(server, "connection")) as [Socket];

    const watch = new LineWatch(sender.pid!);
    onTestFinished(() => watch.close());
    const seen = () => {
      watch.look();
      return watch.latest;
    };
    await expect.poll(() => seen()?.queue).toBeGreaterThan(100_000);
    receiver.resume();
    await expect.poll(() => seen()?.queue).toBe(0);
    expect(seen()?.arrived).toBeGreaterThan(0.9 * SENT);
  },
);
