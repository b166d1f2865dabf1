import type { ChildProcess } from "node:child_process";

import type { WebSocket } from "ws";

import { OWN_SOUND } from "#platform/desktop/main/chromium.ts";
import { entriesOf, listenTo, pactl, type SoundServer } from "#platform/media/main/soundServer.ts";
import { DESKTOP_SOUND_RATE } from "#platform/media/protocol.ts";

const AS_SENT = [
  "--raw",
  "--format=float32le",
  `--rate=${DESKTOP_SOUND_RATE}`,
  "--channels=2",
  "--latency-msec=20",
  // or PipeWire goes on with all that the speakers play, once the stream has ended
  "--property=node.dont-reconnect=true",
];

/**
 * Sends the engine what other programs play on the speakers, for as long as it listens. What this one plays
 * there stays out, or viewers would hear music twice, and hosts in a call themselves. So each stream is taken
 * alone.
 */
export function sendDesktopSound(server: SoundServer, engine: WebSocket): void {
  const taken = new Map<string, ChildProcess>();
  let speakers: string | undefined;
  const release = (stream: string) => {
    taken.get(stream)?.kill();
    taken.delete(stream);
  };
  const unfollow = server.follow(["sink-input", "server"], async () => {
    const before = speakers;
    speakers = await defaultSpeakers();
    const wanted = othersOn(speakers, await pactl("list", "sink-inputs"));
    // who plays on other speakers now is no longer heard where he was taken
    for (const stream of taken.keys())
      if (speakers !== before || !wanted.includes(stream)) release(stream);
    if (engine.readyState !== engine.OPEN) return;
    for (const stream of wanted) {
      if (taken.has(stream)) continue;
      const listener = send(stream, engine);
      taken.set(stream, listener);
      listener.once("close", () => {
        if (taken.get(stream) === listener) taken.delete(stream);
      });
    }
  });
  engine.once("close", () => {
    unfollow();
    for (const stream of taken.keys()) release(stream);
  });
}

/** Each message: the stream's number in four bytes, then its samples. */
function send(stream: string, engine: WebSocket): ChildProcess {
  const listener = listenTo("parec", [...AS_SENT, `--monitor-stream=${stream}`]);
  const number = Buffer.alloc(4);
  number.writeUInt32LE(Number(stream));
  listener.stdout.on("data", (samples: Buffer) => engine.send(Buffer.concat([number, samples])));
  return listener;
}

/** Their number: those that were pulled out and put back have another one. */
async function defaultSpeakers(): Promise<string | undefined> {
  const name = await pactl("get-default-sink");
  const sinks = (await pactl("list", "short", "sinks")).split("\n").map((line) => line.split("\t"));
  return sinks.find((sink) => sink[1] === name)?.[0];
}

/** From all that the server tells of what is played. */
export function othersOn(speakers: string | undefined, list: string): string[] {
  const [name, value] = OWN_SOUND.split("=");
  return [...entriesOf(list)]
    .filter(([, stream]) => stream.includes(`\tSink: ${speakers}\n`))
    .filter(([, stream]) => !stream.includes(`${name} = "${value}"`))
    .map(([number]) => number);
}
