import { spawn } from "node:child_process";
import { createWriteStream } from "node:fs";

import { freePorts } from "../freePorts.ts";

/** Takes one push and notes when each picture arrives. */
export interface Receiver {
  address: string;
  /** Milliseconds since 1970. */
  arrivals: readonly number[];
  stop(): void;
}

/** `file`: where the stream is kept too. */
export async function startReceiver(file?: string): Promise<Receiver> {
  const [port] = await freePorts(1);
  const address = `rtmp://127.0.0.1:${port}/live/bench`;
  const options = `-v error -listen 1 -i ${address} -map 0 -c copy -flush_packets 1 -f flv pipe:1`;
  const ffmpeg = spawn("ffmpeg", options.split(" "), { stdio: ["ignore", "pipe", "ignore"] });
  if (file) ffmpeg.stdout.pipe(createWriteStream(file));
  const arrivals: number[] = [];
  let rest = Buffer.alloc(0);
  let at = 13; // the file's head
  ffmpeg.stdout.on("data", (data: Buffer) => {
    rest = Buffer.concat([rest, data]);
    while (rest.length >= at + 15) {
      const next = at + 15 + rest.readUIntBE(at + 1, 3);
      if (rest.length < next) break;
      if (rest[at] === 9 && rest[at + 12] === 1) arrivals.push(Date.now());
      rest = rest.subarray(next);
      at = 0;
    }
  });
  return { address, arrivals, stop: () => ffmpeg.kill("SIGKILL") };
}
