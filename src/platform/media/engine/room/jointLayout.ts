import type { Box, Size } from "#platform/media/programme/placement.ts";

/**
 * Where host and guests stand in the viewers' picture: the host at the left, the guests in a column beside
 * him, all touching and as large as fits in. One guest alone is as large as the host; several are squares.
 */
export function jointLayout({ width, height }: Size, guests: number): { own: Box; guests: Box[] } {
  const shape = width / height;
  const tile = guests === 1 ? shape : 1 / guests; // as wide as this, where the host is 1 high
  const high = Math.min(height, width / (shape + tile));
  const left = even((width - high * (shape + tile)) / 2);
  const top = even((height - high) / 2);
  const own = { x: left, y: top, width: even(high * shape), height: even(high) };
  const edges = Array.from({ length: guests + 1 }, (_, row) => even((own.height * row) / guests));
  return {
    own,
    guests: Array.from({ length: guests }, (_, row) => ({
      x: own.x + own.width,
      y: top + edges[row]!,
      width: Math.min(even(high * tile), width - own.x - own.width),
      height: edges[row + 1]! - edges[row]!,
    })),
  };
}

/** The part of a picture that fills a box of another shape; faces are in its upper half. */
export function cropFor({ width, height }: Size, into: Size): Box {
  const factor = Math.min(width / into.width, height / into.height);
  const [w, h] = [into.width * factor, into.height * factor];
  return { x: (width - w) / 2, y: (height - h) / 3, width: w, height: h };
}

function even(value: number): number {
  return 2 * Math.round(value / 2);
}
