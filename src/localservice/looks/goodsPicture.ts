import type { goods } from "#localservice/goods.ts";
import { drawing } from "#localservice/sites/look.ts";

/** The goods' own picture, a square SVG of that side. */
export function goodsPicture({ picture }: Pick<(typeof goods)[number], "picture">, side: number) {
  const all = drawing("goods");
  const [, left = "0"] = new RegExp(`id="${picture}" viewBox="(\\d+)`).exec(all) ?? [];
  return all
    .replace(/viewBox="[^"]*"/, `viewBox="${left} 0 96 96"`)
    .replace(/width="\d+" height="\d+"/, `width="${side}" height="${side}"`);
}
