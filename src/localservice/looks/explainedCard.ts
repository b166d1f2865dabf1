import { goods } from "#localservice/goods.ts";
import { goodsPicture } from "#localservice/looks/goodsPicture.ts";

/** In a picture whose shorter side is 720; around the card there is room for its shadow. */
const CARD = { width: 220, height: 324 };
const EDGE = 28;
const PICTURE = { long: 1280, short: 720 };
const WHOLE = { width: CARD.width + 2 * EDGE, height: CARD.height + 2 * EDGE };
/** Drawn larger than it is shown: some hosts send 1080p. */
const FINER = 2;
/** More does not fit beside each other. */
const LONGEST_NAME = 8;

/** What viewers see of the goods beside the host while he talks about them; an SVG. */
export function explainedCard(itemId: string): string | undefined {
  const item = goods.find(({ id }) => id === itemId);
  if (!item) return undefined;
  const { name, price } = item;
  const [short = name] = name.split(" ");
  const shown = name.length > LONGEST_NAME ? short : name;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WHOLE.width} ${WHOLE.height}" width="${FINER * WHOLE.width}" height="${FINER * WHOLE.height}"><filter id="shadow" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="9"/></filter><rect x="${EDGE}" y="${EDGE + 5}" width="${CARD.width}" height="${CARD.height}" rx="24" opacity=".22" filter="url(#shadow)"/><g transform="translate(${EDGE} ${EDGE})"><rect width="${CARD.width}" height="${CARD.height}" rx="24" fill="#fffaf4"/><clipPath id="corners"><rect width="196" height="196" rx="14"/></clipPath><g transform="translate(12 12)" clip-path="url(#corners)">${goodsPicture(item, 196)}</g><g font-family="Noto Sans CJK SC, sans-serif" font-weight="700"><text x="15" y="245" font-size="26" fill="#2b2320">${shown}</text><text x="15" y="299" font-size="46" fill="#b8423c">¥${price}</text></g></g></svg>`;
}

/** Where the program puts it: in the lower right corner, of an upright and of a wide picture. */
export function cardPlace({ landscape }: { landscape: boolean }) {
  const [width, height] = landscape ? [PICTURE.long, PICTURE.short] : [PICTURE.short, PICTURE.long];
  return {
    scaleDefault: 1 / FINER,
    centerX: 1 - WHOLE.width / 2 / width,
    centerY: 1 - WHOLE.height / 2 / height,
  };
}
