import { createHash } from "node:crypto";
import { extname, join } from "node:path";

import type { OverlayOptions } from "sharp";

// `sharp` is loaded with the first picture: it is large, and no start needs it

/**
 * A copy of a local picture that fits whole into the size, the rest transparent. The copy's name
 * depends on the picture's path alone, so that a later copy takes its place.
 */
export async function copyImageToSize(
  path: string,
  size: { width: number; height: number },
  folder: string,
): Promise<string> {
  const { default: sharp } = await import("sharp");
  const name = createHash("md5").update(path).digest("hex");
  const copy = join(folder, `${name}.${extname(path).slice(1)}`);
  const background = { r: 0, g: 0, b: 0, alpha: 0 };
  const format = (await sharp(path).metadata()).format;
  const picture = sharp(path).resize({ ...size, fit: "contain", background });
  await (format ? picture.toFormat(format) : picture).toFile(copy);
  return copy;
}

/**
 * The live picture on the left and the product's pictures below each other on the right, on black.
 * The products' pictures may be web addresses.
 */
export async function makeProductVerifyImage(
  [live, ...products]: readonly string[],
  output: string,
): Promise<void> {
  const { default: sharp } = await import("sharp");
  const liveSize = await sharp(live).metadata();
  const column = Math.round(liveSize.width / 2);
  const layers: OverlayOptions[] = [{ input: live!, left: 0, top: 0 }];
  let top = 0;
  for (const product of products) {
    const bytes = product.startsWith("http")
      ? await fetch(product).then((response) => response.arrayBuffer())
      : product;
    const { data, info } = await sharp(bytes)
      .resize({ width: column })
      .toBuffer({ resolveWithObject: true });
    layers.push({ input: data, left: liveSize.width, top });
    top += info.height;
  }
  await sharp({
    create: {
      width: Math.floor(liveSize.width * 1.5),
      height: Math.max(liveSize.height, top),
      channels: 4,
      background: { r: 0, g: 0, b: 0, alpha: 1 },
    },
  })
    .composite(layers)
    .png()
    .toFile(output);
}
