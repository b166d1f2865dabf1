import { execFileSync } from "node:child_process";

import {
  newPacket,
  type Packet,
  type PacketFormat,
  PacketKind,
} from "#platform/media/programme/packet.ts";

/** For tests: a moving picture with a tone as an engine would send them, encoded by ffmpeg once. */
export interface Sample {
  readonly format: Packet;
  /** Picture by picture, with the sound that belongs to it; times from 0. */
  readonly packets: readonly Packet[];
}

const FPS = 25;

export function sampleOf(seconds: number, size = "128x96"): Sample {
  const [width = 0, height = 0] = size.split("x").map(Number);
  const flv = execFileSync("ffmpeg", [
    ...`-v error -f lavfi -i testsrc2=s=${size}:r=${FPS}:d=${seconds}`.split(" "),
    ..."-c:v libx264 -preset ultrafast -tune zerolatency -g 25 -f flv pipe:1".split(" "),
  ]);
  let decoder = "";
  const pictures: Packet[] = [];
  for (let at = 13; at + 15 <= flv.length;) {
    const length = flv.readUIntBE(at + 1, 3);
    const body = flv.subarray(at + 11, at + 11 + length);
    if (flv[at] === 9 && body[1] === 0) decoder = body.subarray(5).toString("base64");
    if (flv[at] === 9 && body[1] === 1) {
      const time = (pictures.length * 1000) / FPS;
      const key = (body[0] ?? 0) >> 4 === 1;
      pictures.push(filled(PacketKind.PICTURE, key, time, body.subarray(5)));
    }
    at += 15 + length;
  }
  const format: PacketFormat = { width, height, fps: FPS, channels: 2, decoder };
  return {
    format: filled(PacketKind.FORMAT, false, 0, Buffer.from(JSON.stringify(format))),
    packets: pictures.flatMap((picture, index) => [
      picture,
      filled(PacketKind.SOUND, true, picture.time, tone(index)),
    ]),
  };
}

/** The same packet at another time. */
export function movedTo(packet: Packet, time: number): Packet {
  return { ...packet, time };
}

function tone(index: number): Buffer {
  const samples = 48_000 / FPS;
  const bytes = Buffer.alloc(samples * 4);
  for (let i = 0; i < samples; i++) {
    const value = Math.round(8000 * Math.sin((2 * Math.PI * 440 * (index * samples + i)) / 48_000));
    bytes.writeInt16LE(value, i * 4);
    bytes.writeInt16LE(value, i * 4 + 2);
  }
  return bytes;
}

function filled(kind: Packet["kind"], key: boolean, time: number, data: Uint8Array): Packet {
  const packet = newPacket({ kind, stream: 0, key, time }, data.length);
  packet.data.set(data);
  return packet;
}
