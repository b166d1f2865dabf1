import { spawn } from "node:child_process";
import { once } from "node:events";
import { createServer, get, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";

import { expect, test } from "vitest";

import type { Display } from "#platform/desktop/main/contract.ts";
import { grabScreen } from "#platform/media/main/screenGrab.ts";
import { listProcesses } from "#platform/system/processes.ts";

import { end, openDisplay } from "../display.ts";

const NOISE = "-v error -f lavfi -i color=s=1920x1080:r=1,noise=alls=100:allf=t";
const LARGE = 500_000;

test("a screen is no longer taken once nobody wants its pictures, however large they are", async () => {
  const display = await openDisplay();
  process.env["DISPLAY"] = display.name;
  const name = `grab-of-${process.pid}`;
  const isTaken = async () =>
    (await listProcesses()).some(({ command }) => command.startsWith(name));
  const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
  const server = createServer((_, response) =>
    grabScreen(response, { bounds, scaleFactor: 1 } as Display, {
      fps: 25,
      withPointer: true,
      name,
    }),
  );
  await once(server.listen(0, "127.0.0.1"), "listening");
  const noise = spawn("ffplay", NOISE.split(" "), { stdio: "ignore" });
  try {
    const { port } = server.address() as AddressInfo;
    const [pictures] = (await once(get({ port }), "response")) as [IncomingMessage];
    let size = 0;
    for await (const part of pictures) if ((size += (part as Buffer).length) > LARGE) break;
    await expect.poll(isTaken).toBe(false);
  } finally {
    await end(noise);
    server.close();
    await display.stop();
  }
});
