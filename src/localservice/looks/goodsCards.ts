/*
 * Draws the cards laid over a live picture as SVG text. One frame takes the colours and the
 * content, and fixed cards, price cards and the shop card fill it with lines of text at set
 * places. The table of cards is built once on loading, with the goods spread in last, so an item
 * named like a fixed card would replace it.
 */
import { goods } from "#localservice/goods.ts";

const drawn = (ground: string, ink: string, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 160" width="640" height="320"><rect width="320" height="160" rx="16" fill="${ground}"/><g fill="${ink}" font-family="Noto Sans CJK SC, sans-serif">${content}</g></svg>`;

const card = (ground: string, ink: string, head: string, line: string) =>
  drawn(
    ground,
    ink,
    `<text x="24" y="66" font-size="30" font-weight="700">${head}</text><text x="24" y="112" font-size="20">${line}</text>`,
  );

const priceCard = ({ name, price }: (typeof goods)[number]) =>
  drawn(
    "#fffaf4",
    "#33231e",
    `<text x="24" y="42" font-size="18" fill="#7a6a5e">直播间专享价</text><text x="24" y="76" font-size="23" font-weight="700">${name}</text><text x="24" y="132" font-size="42" font-weight="700" fill="#b4483f">¥${price}</text>`,
  );

/** With the name of the host's shop, which he has written himself. */
export function shopCard(name: string): string {
  // Both signs are replaced in one pass, so the ampersand of a new reference is not escaped again:
  // "A&B" becomes "A&#38;B".
  const text = name.replaceAll(/[<&]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  return card("#fffaf4", "#33231e", text, "欢迎来到直播间");
}

/** What lies over the picture while a host explains his goods. */
export const goodsCards: Readonly<Record<string, string>> = {
  限时特惠: card("#e5484d", "#fff5f0", "限时特惠", "直播间专享价"),
  新品上架: card("#2f6f73", "#eef7f4", "新品上架", "主播正在讲解"),
  包邮到家: card("#f4d58d", "#3a2c12", "包邮到家", "下单后48小时内发货"),
  ...Object.fromEntries(goods.map((each) => [each.name, priceCard(each)])),
};
