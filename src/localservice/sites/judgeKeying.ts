import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** What the program sends: the camera's raw picture, and what its keying has left of it. */
export interface KeyingTask {
  readonly imageUrl: string;
  readonly outputImgUrl: string;
}

type Pixel = readonly [red: number, green: number, blue: number];
const run = promisify(execFile);
const WIDTH = 128;
const HEIGHT = 96;
/** The cloth is seen at the sides and at the top. */
const BORDER = 0.14;
const complaint = (errorCode: string) => ({
  RetCode: 3,
  Quality: { ErrorMsg: { errorCode } },
});

/** Looks how much of the cloth is still there, and how uneven it is: that gives the strengths it needs. */
export async function judgeKeying(
  { imageUrl, outputImgUrl }: KeyingTask,
  fileAt: (address: string) => string | undefined,
): Promise<object> {
  const [raw, left] = await Promise.all(
    [imageUrl, outputImgUrl].map(async (address) => {
      const file = fileAt(address);
      return file === undefined ? undefined : await pixelsOf(file);
    }),
  );
  if (!raw || !left) return { RetCode: 2 };
  const light = mean(raw.map((pixel) => mean(pixel)));
  if (light < 25) return complaint("E-DK-006");
  const border = raw.flatMap((pixel, index) => (isBorder(index) ? [{ pixel, index }] : []));
  const colour = strongest(border.map(({ pixel }) => pixel));
  if (!colour) return complaint("E-FO-003");
  const cloth = border.filter(({ pixel }) => towards(pixel, colour) > 0.25);
  if (cloth.length > 0.999 * border.length && raw.every((pixel) => towards(pixel, colour) > 0.8))
    return complaint("E-SC-005");
  const remaining = cloth.filter(({ index }) => towards(left[index] ?? [0, 0, 0], colour) > 0.2);
  if (remaining.length < 0.02 * cloth.length) return { RetCode: 0 };

  const weakest = percentile(
    cloth.map(({ pixel }) => towards(pixel, colour)),
    0.03,
  );
  const darkest = percentile(
    cloth.map(({ pixel }) => mean(pixel)),
    0.05,
  );
  const usual = mean(cloth.map(({ pixel }) => mean(pixel)));
  const [red, green, blue] = colour.map((part) => part / 255) as unknown as Pixel;
  const isGreen = green > red && green > blue;
  const params = {
    GreenScreenType: isGreen ? "green" : blue > red ? "blue" : "other",
    GreenScreenR: red,
    GreenScreenG: green,
    GreenScreenB: blue,
    GreenScreenSimilarity: between(1 - 0.55 * weakest, 0.45, 0.95),
    GreenScreenDeshadow: between(0.8 * (1 - darkest / usual), 0, 0.6),
    GreenScreenSmoothness: 0.08,
  };
  const Params = Object.fromEntries(
    Object.entries(params).map(([name, value]) => [
      name,
      typeof value === "number" ? value.toFixed(3) : value,
    ]),
  );
  return { RetCode: 1, Params };
}

async function pixelsOf(file: string): Promise<Pixel[]> {
  const as = [
    "-vf",
    `scale=${WIDTH}:${HEIGHT}`,
    "-frames:v",
    "1",
    "-pix_fmt",
    "rgb24",
    "-f",
    "rawvideo",
    "-",
  ];
  const { stdout } = await run("ffmpeg", ["-v", "error", "-i", file, ...as], {
    encoding: "buffer",
  });
  return Array.from({ length: WIDTH * HEIGHT }, (_, index) => [
    stdout[3 * index] ?? 0,
    stdout[3 * index + 1] ?? 0,
    stdout[3 * index + 2] ?? 0,
  ]);
}

function isBorder(index: number): boolean {
  const [x, y] = [(index % WIDTH) / WIDTH, Math.floor(index / WIDTH) / HEIGHT];
  return x < BORDER || x > 1 - BORDER || y < BORDER;
}

/** The mean of the commonest strong colour. */
function strongest(pixels: readonly Pixel[]): Pixel | undefined {
  const groups = new Map<number, Pixel[]>();
  for (const pixel of pixels) {
    const [most, least] = [Math.max(...pixel), Math.min(...pixel)];
    if (most - least < 40) continue;
    const key = pixel.indexOf(most);
    groups.set(key, [...(groups.get(key) ?? []), pixel]);
  }
  const [group] = [...groups.values()].toSorted((a, b) => b.length - a.length);
  if (!group || group.length < 0.2 * pixels.length) return undefined;
  return [0, 1, 2].map((part) => mean(group.map((pixel) => pixel[part] ?? 0))) as unknown as Pixel;
}

/** How much a pixel has of the colour's own tint: 1 as much as the colour itself. */
function towards(pixel: Pixel, colour: Pixel): number {
  const [own, wanted] = [pixel, colour].map((each) => each.map((part) => part - mean(each)));
  const length = wanted!.reduce((sum, part) => sum + part * part, 0);
  return own!.reduce((sum, part, index) => sum + part * (wanted![index] ?? 0), 0) / length;
}

const mean = (values: readonly number[]) =>
  values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length);
const between = (value: number, least: number, most: number) =>
  Math.min(most, Math.max(least, value));
const percentile = (values: readonly number[], share: number) =>
  values.toSorted((a, b) => a - b)[Math.floor(share * values.length)] ?? 0;
