import { type ColourChange, recoloured } from "#common/colourLooks.ts";
import { lookPicture, wholeLooks } from "#localservice/looks/makeup.ts";

/** The pixels of a picture that holds all colours: so many steps of each, blue from tile to tile. */
export function tablePixels(
  look: ColourChange,
  steps: 16 | 64,
): { data: Buffer; width: number; height: number } {
  const tiles = Math.sqrt(steps);
  const last = steps - 1;
  const side = steps * tiles;
  const data = Buffer.alloc(side * side * 3);
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const blue = Math.floor(y / steps) * tiles + Math.floor(x / steps);
      const colour = recoloured([(x % steps) / last, (y % steps) / last, blue / last], look);
      data.set(
        colour.map((value) => Math.round(value * 255)),
        3 * (y * side + x),
      );
    }
  return { data, width: side, height: side };
}

/** The face that makeup is shown on, with nothing but a little of it, in the look's colours. */
export function colourPicture(look: ColourChange): string {
  return lookPicture(wholeLooks.素颜感).replaceAll(/#[\da-f]{6}/g, (hex) => {
    const parts = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);
    const [red, green, blue] = recoloured(parts as [number, number, number], look).map((value) =>
      Math.round(value * 255),
    );
    return `rgb(${red} ${green} ${blue})`;
  });
}
