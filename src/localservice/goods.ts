/** What the hosts have to sell; `picture` names a part of `/art/goods.svg`. */
export const goods = [
  { id: "1001", name: "雨过天青 主人杯", price: 69, picture: "cup" },
  { id: "1002", name: "青瓷茶壶套装 一壶四杯", price: 328, picture: "pot" },
  { id: "1003", name: "龙泉花瓶 手工拉坯", price: 168, picture: "vase" },
  { id: "1004", name: "手作茶盘 老榆木", price: 139, picture: "tray" },
] as const;

/** By id. */
export const goodsNames = Object.fromEntries(goods.map(({ id, name }) => [id, name]));

/** Those that a live offers, in the order of its links. */
export const goodsOf = ({ goods: ids = [] }: { goods?: readonly string[] }) =>
  ids.flatMap((id) => goods.find((each) => each.id === id) ?? []);
