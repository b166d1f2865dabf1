import { type colourLooks, recoloured } from "#common/colourLooks.ts";

type ColourLook = (typeof colourLooks)[number];

/** The pixels of a picture that holds all colours: 64 steps of each, blue from tile to tile. */
export function tablePixels(look: ColourLook): { data: Buffer; width: number; height: number } {
  const [steps, tiles] = [64, 8];
  const side = steps * tiles;
  const data = Buffer.alloc(side * side * 3);
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const blue = Math.floor(y / steps) * tiles + Math.floor(x / steps);
      const colour = recoloured([(x % steps) / 63, (y % steps) / 63, blue / 63] as const, look);
      data.set(
        colour.map((value) => Math.round(value * 255)),
        3 * (y * side + x),
      );
    }
  return { data, width: side, height: side };
}

/** A small room with somebody in it, in the look's colours. */
export function colourPicture(look: ColourLook): string {
  const colour = (hex: string) => {
    const parts = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255);
    const [red, green, blue] = recoloured(parts as [number, number, number], look).map((value) =>
      Math.round(value * 255),
    );
    return `rgb(${red} ${green} ${blue})`;
  };
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 56" width="112" height="112"><defs><clipPath id="a"><rect width="56" height="56" rx="12"/></clipPath></defs><g clip-path="url(#a)"><rect width="56" height="56" fill="${colour("#b9cdd2")}"/><rect y="38" width="56" height="18" fill="${colour("#9a7350")}"/><circle cx="45" cy="12" r="6" fill="${colour("#f6d98a")}"/><path d="M14 56c0-14 6-18 14-18s14 4 14 18z" fill="${colour("#c8565a")}"/><path d="M18 26c0-14 20-14 20 0 0 8-4 15-10 15s-10-7-10-15z" fill="${colour("#f3c6a5")}"/><path d="M16 28c-2-12 4-17 12-17s14 5 12 17c-2-5-4-8-8-10-4 2-10 2-16 10z" fill="${colour("#4a332b")}"/></g></svg>`;
}
