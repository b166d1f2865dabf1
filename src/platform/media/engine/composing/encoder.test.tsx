/*
 * Runs real frames through the stream encoder and reads back the packets it sends, to pin down
 * what follows a rest while frames are still being encoded.
 */
import { expect, test } from "vitest";

import { StreamEncoder } from "#platform/media/engine/composing/encoder.ts";
import { type Packet, PacketKind, readPackets } from "#platform/media/programme/packet.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";

test("after a loss nothing leaves before the next key frame and its format", async () => {
  const format = streamFormat({});
  const { width, height } = format;
  let sent: Packet[] = [];
  const encoder = new StreamEncoder(0, (message) => sent.push(...readPackets(message)));
  const encode = (time: number) => {
    // I420 holds a full plane of brightness and two quarter planes of colour, hence 1.5 bytes a
    // pixel. The time doubles as the fill value, so it must stay within 255.
    const data = new Uint8Array(width * height * 1.5).fill(time);
    const size = { codedWidth: width, codedHeight: height };
    const frame = new VideoFrame(data, { format: "I420", ...size, timestamp: time * 1000 });
    encoder.encode(frame, format);
    frame.close();
  };
  const untilSent = (time: number) =>
    expect.poll(() => sent.some((packet) => packet.time === time)).toBe(true);
  encode(40);
  await untilSent(40);

  for (const time of [80, 120, 160]) encode(time); // still in work when the line is made anew
  // The encoder's callback looks up this variable at each message, so later packets land in the
  // new list.
  sent = [];
  encoder.rest();
  encode(200);
  await untilSent(200);
  encoder.close();
  expect(sent.map(({ kind, key, time }) => ({ kind, key, time }))).toEqual([
    { kind: PacketKind.FORMAT, key: false, time: 0 },
    { kind: PacketKind.PICTURE, key: true, time: 200 },
  ]);
});
