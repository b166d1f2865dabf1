import {
  type FlatFace,
  painted,
  SIDE,
} from "#platform/media/engine/filters/person/finder/flatFace.ts";
import type {
  LoadedLayer,
  LoadedPackage,
  LoadedProp,
} from "#platform/media/engine/filters/person/finder/messages.ts";
import { toYuv } from "#platform/media/engine/filters/yuv.ts";
import { loadable } from "#platform/media/engine/sources/loadable.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

/*
 * A look, a makeup part and a prop all come as a folder of pictures with a "look.json" that says what they
 * are. Every member may be absent:
 * {
 *   "layers": [{            makeup, one over the other
 *     "picture": "lips.png",  painted on the flat face, 512 x 512; alpha counts
 *     "colour": "#b0243a",    in this colour instead of the picture's own; middle grey leaves the light as it is
 *     "strength": 0.8,        1 when absent
 *     "light": true,          makes lighter and darker only
 *     "lips": true,           must follow a mouth that talks
 *     "sides": true           lies on both cheeks, of which one may be turned away
 *   }],
 *   "colours": "table.png", a colour table for the whole picture
 *   "props": [{             pictures that are held by the face, as they are
 *     "picture": "ears.png",
 *     "by": 10,               the point that holds it: 10 top of the forehead, 1 nose, 152 chin, 168 between the eyes
 *     "to": 284,              a second one: it lies between both, and "wide" and "right" are parts of that way
 *     "wide": 1.3,            in widths of the face, as the way from there to its middle
 *     "high": 0.5,            as its picture when absent
 *     "right": 0, "down": -0.4
 *   }]
 * }
 */

type Fields = Readonly<Record<string, unknown>>;

export async function readPackage(folder: string, face: FlatFace): Promise<LoadedPackage> {
  const response = await fetch(loadable(`${folder}/look.json`));
  if (!response.ok) throw new Error(`no look.json in ${folder}`);
  const content = (await response.json()) as Fields;
  const picture = (fields: Fields, name: string) => {
    const file = textSetting(fields[name]);
    // a package names files of its own folder only
    return file && !/[/\\]/.test(file) ? `${folder}/${file}` : undefined;
  };
  const layers = await Promise.all(
    recordsIn(content["layers"]).map(async (layer) => {
      const file = picture(layer, "picture");
      return file ? makeupLayers(layer, (await pixelsOf(file)).pixels, face) : [];
    }),
  );
  const props = await Promise.all(
    recordsIn(content["props"]).map(async (prop) => {
      const file = picture(prop, "picture");
      return file ? [await loadProp(prop, file)] : [];
    }),
  );
  return { layers: layers.flat(), props: props.flat(), colours: picture(content, "colours") };
}

function recordsIn(list: unknown): Fields[] {
  return Array.isArray(list) ? list.filter((one): one is Fields => one instanceof Object) : [];
}

function makeupLayers(
  layer: Fields,
  pixels: Uint8ClampedArray,
  face: FlatFace,
): readonly LoadedLayer[] {
  const colour = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(textSetting(layer["colour"]));
  const own = colour?.slice(1).map((part) => Number.parseInt(part, 16));
  const ready = converted(pixels, numberOf(layer["strength"], 1), own);
  const sides = isOn(layer["sides"]) ? ([-1, 1] as const) : ([0] as const);
  return sides.map((side) => ({
    side,
    isLight: isOn(layer["light"]),
    isOnLips: isOn(layer["lips"]),
    // each has pixels of its own, since they are handed over
    painting: painted(face, ready.slice(), { side }),
  }));
}

const pointOf = (value: unknown, usual: number) =>
  Math.min(467, Math.max(0, Math.round(numberOf(value, usual))));

async function loadProp(prop: Fields, file: string): Promise<LoadedProp> {
  const { pixels, aspect } = await pixelsOf(file);
  const wide = numberOf(prop["wide"], 1);
  const by = pointOf(prop["by"], 168);
  return {
    // two triangles between four corners
    painting: { pixels: converted(pixels, 1), triangles: Uint16Array.of(0, 1, 2, 0, 2, 3) },
    by,
    to: pointOf(prop["to"], by),
    wide,
    high: numberOf(prop["high"], wide / aspect),
    right: numberOf(prop["right"], 0),
    down: numberOf(prop["down"], 0),
  };
}

/** Filling the square, whatever shape the file has. */
async function pixelsOf(file: string): Promise<{ pixels: Uint8ClampedArray; aspect: number }> {
  const response = await fetch(loadable(file));
  if (!response.ok) throw new Error(`${file} is missing`);
  const bitmap = await createImageBitmap(await response.blob());
  const context = new OffscreenCanvas(SIDE, SIDE).getContext("2d", { willReadFrequently: true });
  context?.drawImage(bitmap, 0, 0, SIDE, SIDE);
  const aspect = bitmap.width / bitmap.height;
  bitmap.close();
  if (!context) throw new Error("no canvas");
  return { pixels: context.getImageData(0, 0, SIDE, SIDE).data, aspect };
}

/** Alpha, luma, U and V. */
function converted(
  pixels: Uint8ClampedArray,
  strength: number,
  colour?: readonly number[],
): Uint8Array<ArrayBuffer> {
  const out = new Uint8Array(SIDE * SIDE * 4);
  const fixed = colour && toYuv(colour.map((part) => part / 255) as [number, number, number]);
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = (pixels[i + 3] ?? 0) * strength;
    if (alpha < 1) continue;
    const rgb = [0, 1, 2].map((part) => (pixels[i + part] ?? 0) / 255) as [number, number, number];
    out.set([alpha, ...(fixed ?? toYuv(rgb))], i);
  }
  return out;
}
