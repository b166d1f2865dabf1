import { isSameString } from "#common/text.ts";

/** Settings of a camera's beauty filter. */
export type Looks = Readonly<Record<string, unknown>>;

/** What a beauty filter gets while goods are shown; `sparesGoods`: it can leave all but skin alone. */
export function plainLooks(now: Looks, sparesGoods: boolean): Looks {
  if (!sparesGoods) return { lutFactor: 0, isOpenSkinBeauty: false };
  const isOn = isSameString(now["isOpenSkinBeauty"], true);
  const used = ["uniAlphaType", "blurAlphaType"].filter((name) => isOn && Number(now[name] ?? 0));
  return { lutFactor: 0, ...Object.fromEntries(used.map((name) => [name, 1])) };
}
