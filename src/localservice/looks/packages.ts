/*
 * Packs looks and props into zip files for the engine. Shapes and props are turned from SVG into
 * PNG, a JSON description names these pictures, and both go into one archive in memory. Makeup and
 * props differ in their description but share the conversion and the packing.
 */
import { strToU8, zipSync } from "fflate";

import type { ColourChange } from "#common/colourLooks.ts";
import { tablePixels } from "#localservice/looks/colourLooks.ts";
import { type Layer, shapeFacts } from "#localservice/looks/makeup.ts";
import { makeupShapes } from "#localservice/looks/makeupShapes.ts";
import type { PropPart } from "#localservice/looks/props.ts";

/** An SVG, or the raw pixels of a picture, as a PNG file. */
export async function asPng(
  picture: string | { data: Buffer; width: number; height: number },
): Promise<Uint8Array<ArrayBuffer>> {
  const { default: sharp } = await import("sharp"); // slow to load
  // Text is read as an SVG file, while raw pixels have no header, so size and channels must be
  // told: three bytes for each pixel.
  const image =
    typeof picture === "string"
      ? sharp(Buffer.from(picture))
      : sharp(picture.data, {
          raw: { width: picture.width, height: picture.height, channels: 3 },
        });
  // Copies the result into an array with a buffer of its own, as the return type asks; a Node
  // Buffer may be a view into a larger one.
  return new Uint8Array(await image.png().toBuffer());
}

/**
 * A look as the engine reads it: "look.json" says what the pictures beside it are. A whole look changes the
 * colours of the picture too.
 */
export async function makeupPackage(
  layers: readonly Layer[],
  colours?: ColourChange,
): Promise<Uint8Array<ArrayBuffer>> {
  // Layers of the same shape share one picture, so it is converted and packed once.
  const shapes = [...new Set(layers.map(({ shape }) => shape))];
  const pictures: (readonly [name: string, file: Uint8Array])[] = await Promise.all(
    shapes.map(async (shape) => [`${shape}.png`, await asPng(makeupShapes[shape])] as const),
  );
  if (colours) pictures.push(["colours.png", await asPng(tablePixels(colours, 16))]);
  // The shape's name turns into the name of its file and is not written itself. The engine's facts
  // come last and would win over a layer's field of the same name.
  const look = {
    layers: layers.map(({ shape, ...layer }) => ({
      picture: `${shape}.png`,
      ...layer,
      ...shapeFacts[shape],
    })),
    ...(colours && { colours: "colours.png" }),
  };
  return packed(look, pictures);
}

export async function propPackage(
  parts: readonly PropPart[],
  guide?: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const pictures: (readonly [name: string, file: Uint8Array])[] = await Promise.all(
    parts.map(async ({ svg }, i) => [`${i}.png`, await asPng(svg)] as const),
  );
  if (guide) pictures.push(["guide.png", await asPng(guide)]);
  // Setting svg to undefined makes JSON.stringify drop it, so the description holds the numbers
  // and the picture's name only. Names follow the position, as in the files above: the second part
  // is "1.png". The guide is not mentioned here.
  const look = {
    props: parts.map((part, i) => ({ ...part, svg: undefined, picture: `${i}.png` })),
  };
  return packed(look, pictures);
}

function packed(
  look: object,
  pictures: readonly (readonly [name: string, file: Uint8Array])[],
): Uint8Array<ArrayBuffer> {
  const files = { "look.json": strToU8(JSON.stringify(look)), ...Object.fromEntries(pictures) };
  return new Uint8Array(zipSync(files, { level: 0 })); // PNG is packed already
}
