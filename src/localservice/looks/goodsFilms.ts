import { goods } from "#localservice/goods.ts";
import { drawing } from "#localservice/sites/look.ts";
import type { NearingFilm } from "#localservice/sites/madeMedia.ts";

const [WIDTH, HEIGHT] = [720, 1280];
const PICTURE = 600;

/** Of each of the goods, by its id: what viewers see in the host's place while he talks about it. */
export const goodsFilms: Readonly<Record<string, NearingFilm>> = Object.fromEntries(
  goods.map(({ id, name, price, picture }) => {
    const [, left = "0"] =
      new RegExp(`id="${picture}" viewBox="(\\d+)`).exec(drawing("goods")) ?? [];
    const square = drawing("goods")
      .replace(/viewBox="[^"]*"/, `viewBox="${left} 0 96 96"`)
      .replace(/width="\d+" height="\d+"/, `width="${PICTURE}" height="${PICTURE}"`);
    const drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}"><rect width="${WIDTH}" height="${HEIGHT}" fill="#f4ebdd"/><clipPath id="corners"><rect width="${PICTURE}" height="${PICTURE}" rx="40"/></clipPath><g transform="translate(60 230)" clip-path="url(#corners)">${square}</g><g fill="#33231e" font-family="Noto Sans CJK SC, sans-serif" font-weight="700"><text x="60" y="930" font-size="46">${name}</text><text x="60" y="1020" font-size="72" fill="#b4483f">¥${price}</text></g></svg>`;
    return [id, { seconds: 10, width: WIDTH, height: HEIGHT, drawn }];
  }),
);
