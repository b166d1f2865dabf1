import type { Rgb } from "#platform/media/engine/filters/yuv.ts";
import { loadable } from "#platform/media/engine/sources/loadable.ts";

/**
 * A table of new colours from a file: a picture that holds a cube of colours in square tiles (red to
 * the right, green downwards, blue from tile to tile), or a text with LUT_3D_SIZE.
 */
export async function readColourCube(path: string): Promise<(colour: Rgb) => Rgb> {
  const response = await fetch(loadable(path));
  if (!response.ok) throw new Error(`status ${response.status}`);
  const file = await response.blob();
  return /\.cube$/i.test(path) ? lookUp(cubeInText(await file.text())) : lookUp(await cubeIn(file));
}

interface Cube {
  readonly size: number;
  /** Red, green and blue from 0 to 1; red changes fastest, then green. */
  readonly values: Float32Array;
}

async function cubeIn(file: Blob): Promise<Cube> {
  const bitmap = await createImageBitmap(file, { colorSpaceConversion: "none" });
  const { width, height } = bitmap;
  const size = Math.round(Math.cbrt(width * height));
  if (size ** 3 !== width * height || width % size !== 0) {
    bitmap.close();
    throw new Error(`${width}x${height} is no colour table`);
  }
  const context = new OffscreenCanvas(width, height).getContext("2d");
  context?.drawImage(bitmap, 0, 0);
  bitmap.close();
  const pixels = context?.getImageData(0, 0, width, height).data ?? [];
  const tiles = width / size;
  const values = new Float32Array(size ** 3 * 3);
  let at = 0;
  for (let blue = 0; blue < size; blue++)
    for (let green = 0; green < size; green++)
      for (let red = 0; red < size; red++) {
        const x = (blue % tiles) * size + red;
        const y = Math.floor(blue / tiles) * size + green;
        for (let part = 0; part < 3; part++)
          values[at++] = (pixels[(y * width + x) * 4 + part] ?? 0) / 255;
      }
  return { size, values };
}

function cubeInText(text: string): Cube {
  const size = Number(/^LUT_3D_SIZE\s+(\d+)/m.exec(text)?.[1]);
  const rows = [...text.matchAll(/^\s*(-?[\d.]+(?:e-?\d+)?)\s+(\S+)\s+(\S+)\s*$/gim)];
  if (!size || rows.length !== size ** 3) throw new Error("no colour table of three dimensions");
  return { size, values: Float32Array.from(rows.flatMap((row) => row.slice(1, 4).map(Number))) };
}

/** Between the cube's points it takes the mean of the eight around the colour. */
function lookUp({ size, values }: Cube): (colour: Rgb) => Rgb {
  const last = size - 1;
  return ([red, green, blue]) => {
    const [r, g, b] = [red * last, green * last, blue * last];
    const [r0, g0, b0] = [Math.floor(r), Math.floor(g), Math.floor(b)];
    const result: [number, number, number] = [0, 0, 0];
    for (let corner = 0; corner < 8; corner++) {
      const [dr, dg, db] = [corner & 1, (corner >> 1) & 1, corner >> 2];
      const share =
        (dr ? r - r0 : 1 - r + r0) * (dg ? g - g0 : 1 - g + g0) * (db ? b - b0 : 1 - b + b0);
      if (share === 0) continue;
      const at = (((b0 + db) * size + g0 + dg) * size + r0 + dr) * 3;
      for (let part = 0; part < 3; part++)
        result[part] = (result[part] ?? 0) + share * (values[at + part] ?? 0);
    }
    return result;
  };
}
