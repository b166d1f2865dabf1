/** What pictures look like, reckoned from their luma alone: 16 is black, 235 white. */

/** Luma in full rows, without what pads them. */
export interface Grey {
  readonly width: number;
  readonly height: number;
  readonly stride: number;
  readonly bytes: Uint8Array;
}

export interface Look {
  /** The mean. */
  readonly brightness: number;
  /** Between its darkest and its brightest parts. */
  readonly contrast: number;
  /** Share of it that is white. */
  readonly white: number;
  /** The hardest edges, as a share of the contrast: 1 from one pixel to the next. */
  readonly sharpness: number;
  /** Its brightness in 16 x 16 fields: two pictures of one that stands still have the same. */
  readonly print: readonly number[];
}

const WHITE = 230;
const FIELDS = 16;
/** Every fourth row and second column tell enough. */
const STEP = { row: 4, column: 2 };

export function lookOf({ width, height, stride, bytes }: Grey): Look {
  const counts = new Uint32Array(256);
  const edges = new Uint32Array(256);
  const sums = new Float64Array(FIELDS * FIELDS);
  const sizes = new Uint32Array(FIELDS * FIELDS);
  let sum = 0;
  let all = 0;
  for (let row = 0; row < height; row += STEP.row) {
    const fieldRow = Math.floor((row * FIELDS) / height) * FIELDS;
    for (let column = 0; column < width - 2; column += STEP.column) {
      const at = row * stride + column;
      const here = bytes[at]!;
      counts[here]!++;
      // a hard edge changes within two pixels, whichever side of it is looked at
      edges[Math.abs(here - bytes[at + 2]!)]!++;
      const field = fieldRow + Math.floor((column * FIELDS) / width);
      sums[field]! += here;
      sizes[field]!++;
      sum += here;
      all++;
    }
  }
  if (all === 0) return { brightness: 16, contrast: 0, white: 0, sharpness: 0, print: [] };
  const contrast = valueAt(counts, all, 0.98) - valueAt(counts, all, 0.02);
  return {
    brightness: sum / all,
    contrast,
    white: counts.subarray(WHITE).reduce((total, count) => total + count, 0) / all,
    sharpness: contrast > 0 ? valueAt(edges, all, 0.9995) / contrast : 0,
    print: [...sums].map(
      (total, field) => Math.round((100 * total) / Math.max(1, sizes[field]!)) / 100,
    ),
  };
}

/** The value that this share of all does not exceed. */
function valueAt(counts: Uint32Array, all: number, share: number): number {
  let passed = 0;
  for (const [value, count] of counts.entries()) {
    passed += count;
    if (passed >= share * all) return value;
  }
  return counts.length - 1;
}
