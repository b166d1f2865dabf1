import { element, fill } from "#localservice/modules/element.js";
import { followRoom } from "#localservice/modules/room.js";

const SHOWN = 100;

/** What was given, the newest first; or who gives most. The window around names the one that it wants. */
const cards = {
  GiftDetailCard: {
    name: "礼物明细",
    empty: "还没有收到礼物",
    rows: ({ gifts }) =>
      gifts.map(({ nick, name, count }) => [
        nameOf(nick),
        element("small", {}, "送出"),
        element("b", { className: "cut" }, name),
        element("em", {}, `x ${count.toLocaleString("en")}`),
      ]),
  },
  GiftRankCard: {
    name: "助力榜单",
    empty: "送礼最多的观众会排在这里",
    rows: ({ givers }) =>
      givers
        .slice(0, SHOWN)
        .map(({ nick, sum }, index) => [
          element("i", {}, index + 1),
          nameOf(nick),
          element("em", {}, sum.toLocaleString("en")),
        ]),
  },
};
const nameOf = (nick) => element("span", { className: "cut" }, nick);
const list = document.querySelector("ol");

followRoom((room, { activeTab }) => {
  const { name, empty, rows } = cards[activeTab] ?? cards.GiftDetailCard;
  list.ariaLabel = name;
  document.querySelector(".empty p").textContent = empty;
  fill(
    list,
    rows(room).map((row) => element("li", {}, ...row)),
  );
});
