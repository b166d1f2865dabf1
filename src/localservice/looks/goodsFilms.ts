import { goods } from "#localservice/goods.ts";
import { goodsPicture } from "#localservice/looks/goodsPicture.ts";
import type { NearingFilm } from "#localservice/sites/madeMedia.ts";

const [WIDTH, HEIGHT] = [720, 1280];
const PICTURE = 600;

/** Of each of the goods, by its id: what viewers see in the host's place where the service shows its film. */
export const goodsFilms: Readonly<Record<string, NearingFilm>> = Object.fromEntries(
  goods.map((item) => {
    const drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}"><rect width="${WIDTH}" height="${HEIGHT}" fill="#f4ebdd"/><clipPath id="corners"><rect width="${PICTURE}" height="${PICTURE}" rx="40"/></clipPath><g transform="translate(60 230)" clip-path="url(#corners)">${goodsPicture(item, PICTURE)}</g><g fill="#33231e" font-family="Noto Sans CJK SC, sans-serif" font-weight="700"><text x="60" y="930" font-size="46">${item.name}</text><text x="60" y="1020" font-size="72" fill="#b4483f">¥${item.price}</text></g></svg>`;
    return [item.id, { seconds: 10, width: WIDTH, height: HEIGHT, drawn }];
  }),
);
