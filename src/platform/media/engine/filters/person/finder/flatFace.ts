import packed from "@mediapipe/face_mesh/face_mesh_solution_packed_assets.data?url";
import contents from "@mediapipe/face_mesh/face_mesh_solution_packed_assets_loader.js?raw";

import type { Painting } from "#platform/media/engine/filters/person/finder/messages.ts";

/** The flat picture of a face on which makeup is painted is so large in both directions. */
export const SIDE = 512;

/** Where everything lies on it. */
export interface FlatFace {
  /** x and y of each of the 468 points. */
  readonly spots: Float32Array<ArrayBuffer>;
  /** Three points each. */
  readonly triangles: readonly number[];
}

/** A file from the package that holds the points' network and the map that belongs to it. */
export async function packedFile(name: string): Promise<Uint8Array<ArrayBuffer>> {
  const [, start, end] =
    new RegExp(`/${name}", "start": (\\d+), "end": (\\d+)`).exec(contents) ?? [];
  const response = await fetch(packed);
  if (!start || !response.ok) throw new Error(`${name} is missing`);
  return new Uint8Array(await response.arrayBuffer()).slice(Number(start), Number(end));
}

export async function readFlatFace(): Promise<FlatFace> {
  const [mesh] = fieldsIn(await packedFile("geometry_pipeline_metadata_landmarks.binarypb"));
  const parts = fieldsIn(mesh?.value as Uint8Array);
  const of = (field: number) =>
    parts.filter((part) => part.field === field).map(({ value }) => value as number);
  // five numbers a point: its place in space, then in the map
  const points = of(3);
  const spots = Float32Array.from(
    { length: 936 },
    (_, i) => (points[5 * (i >> 1) + 3 + (i & 1)] ?? 0) * SIDE,
  );
  return { spots, triangles: of(4) };
}

interface Field {
  readonly field: number;
  readonly value: number | Uint8Array;
}

/** The fields of a protocol buffer: numbers, and bytes that may hold further fields. */
function fieldsIn(bytes: Uint8Array): Field[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const list: Field[] = [];
  let at = 0;
  const whole = () => {
    let [result, factor, byte] = [0, 1, 0];
    do {
      byte = view.getUint8(at++);
      result += (byte & 127) * factor;
      factor *= 128;
    } while (byte & 128);
    return result;
  };
  while (at < bytes.length) {
    const tag = whole();
    const field = tag >> 3;
    if ((tag & 7) === 2) {
      const length = whole();
      list.push({ field, value: bytes.subarray(at, at + length) });
      at += length;
    } else if ((tag & 7) === 5) {
      list.push({ field, value: view.getFloat32(at, true) });
      at += 4;
    } else list.push({ field, value: whole() });
  }
  return list;
}

/** Points between the lips: no triangle of them belongs to the skin. */
const MOUTH = new Set([
  78, 95, 88, 178, 87, 14, 317, 402, 318, 324, 308, 415, 310, 311, 312, 13, 82, 81, 80, 191,
]);

/**
 * The triangles on which anything of the pixels shows: of the whole face or one side of it, or only what
 * lies between the lips, which are shut on the map.
 */
export function painted(
  { spots, triangles }: FlatFace,
  pixels: Uint8Array<ArrayBuffer>,
  { side = 0, isMouth = false }: { side?: -1 | 0 | 1; isMouth?: boolean } = {},
): Painting {
  const x = (point: number) => spots[2 * point] ?? 0;
  const y = (point: number) => spots[2 * point + 1] ?? 0;
  const shows = (corners: readonly number[]) => {
    const [xs, ys] = [corners.map(x), corners.map(y)];
    for (let row = Math.floor(Math.min(...ys)); row <= Math.max(...ys); row++)
      for (let column = Math.floor(Math.min(...xs)); column <= Math.max(...xs); column++)
        if ((pixels[4 * (row * SIDE + column)] ?? 0) > 2) return true;
    return false;
  };
  const chosen: number[] = [];
  for (let i = 0; i < triangles.length; i += 3) {
    const [a = 0, b = 0, c = 0] = triangles.slice(i, i + 3);
    if (isMouth !== [a, b, c].every((point) => MOUTH.has(point))) continue;
    if (side && Math.sign((x(a) + x(b) + x(c)) / 3 - SIDE / 2) !== side) continue;
    if (!shows([a, b, c])) continue;
    // all of them turn the same way round, so that those on the far side of a head are known
    const area = (x(b) - x(a)) * (y(c) - y(a)) - (x(c) - x(a)) * (y(b) - y(a));
    chosen.push(...(area > 0 ? [a, b, c] : [a, c, b]));
  }
  return { pixels, triangles: Uint16Array.from(chosen) };
}
