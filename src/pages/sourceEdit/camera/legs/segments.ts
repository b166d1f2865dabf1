import { textOf } from "#common/text.ts";

/** Lines over a picture, and how strongly each area between two of them is stretched. */
export interface Segments {
  /** Parts of the picture's height from the top, in ascending order. */
  readonly lines: readonly number[];
  /** One for each area: 1 leaves it as it is, 2 makes it twice as high. */
  readonly scales: readonly number[];
}

/** As the beauty filter keeps them. */
export interface SegmentLongLegInfo {
  readonly position: readonly number[];
  /** A scale less 1. */
  readonly intensity: readonly number[];
  /** How far the longer picture is scrolled, in heights of the unstretched one. */
  readonly startpos: number;
}

export const DEFAULT_INFO: SegmentLongLegInfo = {
  position: [0.45, 0.63, 0.72, 0.9],
  intensity: [0, 0, 0],
  startpos: 0,
};
export const SCALES = { min: 0.5, max: 2, step: 0.02 };
export const MOST_LINES = 5;
export const LEAST_LINES = 2;
/** A line with its handles is so high. */
const LINE_HEIGHT = 16;
/** Lines keep half their height between each other. */
const GAP = 8;

const rounded = (value: number, digits = 4) => Number(value.toFixed(digits));
/** To the nearest step above the least. */
const stepped = (value: number, least: number, most: number) => {
  const steps = Math.round((value - least) / SCALES.step) * SCALES.step;
  return rounded(Math.min(most, Math.max(least, least + steps)), 2);
};

export function segmentsOf({ position, intensity }: SegmentLongLegInfo): Segments {
  const { min, max } = SCALES;
  return { lines: position, scales: intensity.map((more) => stepped(more + 1, min, max)) };
}

export function infoOf({ lines, scales }: Segments, startpos: number): SegmentLongLegInfo {
  const { min, max } = SCALES;
  const intensity = scales.map((scale) => stepped(scale - 1, min - 1, max - 1));
  return { position: lines, intensity, startpos };
}

/** Nothing for a text that is none. */
export function readInfo(text: unknown): SegmentLongLegInfo | undefined {
  if (!text) return DEFAULT_INFO;
  try {
    const info = JSON.parse(textOf(text)) as Partial<SegmentLongLegInfo> | null;
    const { position, intensity, startpos = 0 } = info ?? {};
    return Array.isArray(position) && Array.isArray(intensity)
      ? { position, intensity, startpos }
      : undefined;
  } catch {
    return undefined;
  }
}

export interface Layout {
  /** Where each area lies in the stretched picture. */
  readonly areas: readonly { readonly start: number; readonly height: number }[];
  readonly height: number;
}

/** `base`: height of the unstretched picture. */
export function layoutOf({ lines, scales }: Segments, base: number): Layout {
  let start = (lines[0] ?? 0) * base;
  const areas = scales.map((scale, i) => {
    const height = scale * ((lines[i + 1] ?? 1) - (lines[i] ?? 0)) * base;
    const area = { start, height };
    start += height;
    return area;
  });
  return { areas, height: start + (1 - (lines.at(-1) ?? 1)) * base };
}

/** Where the line lies in the stretched picture. */
export function placeOfLine({ areas }: Layout, line: number): number {
  const area = areas[line];
  if (area) return area.start;
  const last = areas.at(-1);
  return last ? last.start + last.height : 0;
}

/** Rows of the stretched picture from top to bottom, and what part of the camera's height each shows. */
export function stretchInfoOf(
  { lines }: Segments,
  layout: Layout,
): readonly { y: number; from: number }[] {
  return [
    { y: 0, from: 0 },
    ...lines.map((from, i) => ({ y: placeOfLine(layout, i), from })),
    { y: layout.height, from: 1 },
  ];
}

/** One line more below the last or above the first; nothing where there is no room. */
export function addLine({ lines, scales }: Segments, base: number): Segments | undefined {
  const { height } = layoutOf({ lines, scales }, base);
  const [first = 0, last = 1] = [lines[0], lines.at(-1)];
  const below = rounded(1 - (1 - last) / 2);
  if ((1 - below) * height > LINE_HEIGHT)
    return { lines: [...lines, below], scales: [...scales, 1] };
  const above = rounded(first / 2);
  if (above * height > LINE_HEIGHT) return { lines: [above, ...lines], scales: [1, ...scales] };
  return undefined;
}

/** Two areas become one, which is not stretched. */
export function removeLine({ lines, scales }: Segments, line: number): Segments {
  const left = lines.filter((_, i) => i !== line);
  if (line === 0) return { lines: left, scales: scales.slice(1) };
  if (line === lines.length - 1) return { lines: left, scales: scales.slice(0, -1) };
  return { lines: left, scales: [...scales.slice(0, line - 1), 1, ...scales.slice(line + 1)] };
}

/** A drag of one line, from how everything lay when it began. */
export interface LineDrag {
  readonly line: number;
  /** The line's own place then, as a part of the camera's height. */
  readonly from: number;
  readonly scale: number;
  /** Where the line's middle lay. */
  readonly y: number;
  readonly least: number;
  readonly most: number;
}

export function beginDrag(segments: Segments, line: number, base: number): LineDrag {
  const { lines, scales } = segments;
  const layout = layoutOf(segments, base);
  const y = placeOfLine(layout, line);
  const [isFirst, isLast] = [line === 0, line === lines.length - 1];
  const top = isFirst ? 0 : placeOfLine(layout, line - 1);
  const [upper, lower] = [isFirst ? 1 : (scales[line - 1] ?? 1), isLast ? 1 : (scales[line] ?? 1)];
  const bottom = isLast ? layout.height : placeOfLine(layout, line + 1);
  // what the line may take from the area below, as the one above stretches it
  const room = ((y - top) / upper + (bottom - y) / lower) * upper;
  return {
    line,
    from: lines[line] ?? 0,
    scale: upper,
    y,
    least: top + (isFirst ? 0 : GAP + LINE_HEIGHT / 2),
    most: top + room - (isLast ? 0 : ((GAP + LINE_HEIGHT / 2) * upper) / lower),
  };
}

/** With the pointer at `y`; all other lines stay where they are in the camera's picture. */
export function dragTo(segments: Segments, drag: LineDrag, y: number, base: number): Segments {
  const held = Math.min(drag.most, Math.max(drag.least, y));
  const place = (held - drag.y) / drag.scale / base + drag.from;
  const moved = rounded(Math.min(1, Math.max(0, place)));
  return {
    ...segments,
    lines: segments.lines.map((line, i) => (i === drag.line ? moved : line)),
  };
}

/** The unstretched picture in the editor, from the camera's "1080x1920". */
export function editorSize(resolution: string): { width: number; height: number } {
  const [width = 0, height = 0] = resolution.split("x").map(Number);
  return width / height > 1
    ? { width: (200 * 16) / 9, height: 200 }
    : { width: 168.75, height: 300 };
}
