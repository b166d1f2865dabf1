import { type Packet, type PacketFormat, PacketKind } from "#platform/media/programme/packet.ts";

/**
 * A live Matroska stream: a header, then one small cluster a packet, so that a reader has each
 * packet as soon as it is made. Times are whole milliseconds from the stream's start.
 */
export function matroskaHeader({ width, height, fps, channels, decoder }: PacketFormat): Buffer {
  const track = { number: 0xd7, uid: 0x73c5, type: 0x83, lacing: 0x9c, codec: 0x86 };
  const common = (number: number) => [
    element(track.number, integer(number)),
    element(track.uid, integer(number)),
    element(track.type, integer(number)), // 1 picture, 2 sound
    element(track.lacing, integer(0)),
  ];
  return Buffer.concat([
    element(
      0x1a45dfa3,
      element(0x4286, integer(1)),
      element(0x42f7, integer(1)),
      element(0x42f2, integer(4)),
      element(0x42f3, integer(8)),
      element(0x4282, Buffer.from("matroska")),
      element(0x4287, integer(4)),
      element(0x4285, integer(2)),
    ),
    Buffer.from("1853806701ffffffffffffff", "hex"), // a segment without an end
    element(
      0x1549a966,
      element(0x2ad7b1, integer(1_000_000)), // nanoseconds in a unit of time
      element(0x4d80, Buffer.from("workbench")),
      element(0x5741, Buffer.from("workbench")),
    ),
    element(
      0x1654ae6b,
      element(
        0xae,
        ...common(1),
        element(track.codec, Buffer.from("V_MPEG4/ISO/AVC")),
        element(0x23e383, integer(1e9 / fps)),
        element(0x63a2, Buffer.from(decoder, "base64")),
        element(0xe0, element(0xb0, integer(width)), element(0xba, integer(height))),
      ),
      element(
        0xae,
        ...common(2),
        element(track.codec, Buffer.from("A_PCM/INT/LIT")),
        element(
          0xe1,
          element(0xb5, float(48_000)),
          element(0x9f, integer(channels)),
          element(0x6264, integer(16)),
        ),
      ),
    ),
  ]);
}

/** What stands before the packet's data, which can so be written without being copied. */
export function clusterHead({ kind, key, data }: Packet, time: number): Buffer {
  const track = kind === PacketKind.PICTURE ? 1 : 2;
  const head = Buffer.from(CLUSTER);
  head.writeUIntBE(head.length - 12 + data.length, 6, 6);
  head.writeUIntBE(Math.round(time), 23, 6);
  head.writeUIntBE(4 + data.length, 32, 6);
  head[38] = 0x80 | track;
  head[41] = key || track === 2 ? 0x80 : 0;
  return head;
}

/** A cluster with its time (8 bytes) and one block; sizes stand in the seven bytes after each 01. */
const CLUSTER = Buffer.from(
  "1f43b6750100000000000000" +
    "e70100000000000008" +
    "0000000000000000" +
    "a30100000000000000" +
    "00000000",
  "hex",
);

function element(id: number, ...parts: readonly Uint8Array[]): Buffer {
  const idLength = id > 0xffffff ? 4 : id > 0xffff ? 3 : id > 0xff ? 2 : 1;
  const head = Buffer.alloc(idLength + 8);
  head.writeUIntBE(id, 0, idLength);
  head.writeUIntBE(
    parts.reduce((sum, part) => sum + part.length, 0),
    idLength + 2,
    6,
  );
  head[idLength] = 1; // the size stands in the seven bytes that follow
  return Buffer.concat([head, ...parts]);
}

function integer(value: number): Buffer {
  const bytes = Buffer.alloc(8);
  bytes.writeBigUInt64BE(BigInt(Math.max(0, Math.round(value))));
  return bytes;
}

function float(value: number): Buffer {
  const bytes = Buffer.alloc(8);
  bytes.writeDoubleBE(value);
  return bytes;
}
