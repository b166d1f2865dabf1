import { offerWindow } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

const CARDS = [
  { key: "GiftDetailCard", name: "礼物明细", windowType: "reward-detail" },
  { key: "GiftRankCard", name: "助力榜单", windowType: "reward-rank" },
];
const tabs = document.querySelector("nav");
const list = document.querySelector("ol");
let chosen;

/** Where the gifts' films play. */
const effects = document.querySelector("select");
let changeParams;
effects.addEventListener("change", () => {
  const giftAlphaVideoType = effects.value;
  const place = giftAlphaVideoType && { giftAlphaVideoType };
  changeParams({ giftAlphaVideoEnable: Boolean(place), ...place });
});
function showEffects({ hostParams, handleParamsChange }) {
  changeParams = handleParamsChange;
  effects.parentElement.hidden = !handleParamsChange || !hostParams?.enablePlayGiftEffects;
  if (hostParams && document.activeElement !== effects)
    effects.value = hostParams.giftAlphaVideoEnable ? hostParams.giftAlphaVideoType : "";
}

/** What was given, the newest first; or who gives most. */
const look = followRoom(({ gifts }, { moduleList = CARDS, activeTab, ...workbench }) => {
  showEffects(workbench);
  chosen ??= activeTab ?? moduleList[0]?.key;
  const card = moduleList.find(({ key }) => key === chosen) ?? moduleList[0];
  if (!card) return;
  offerWindow(card.windowType, Boolean(workbench.inModule));
  tabs.hidden = moduleList.length < 2;
  tabs.replaceChildren(
    ...moduleList.map(({ key, name }) => {
      const tab = document.createElement("button");
      tab.textContent = name;
      tab.setAttribute("aria-pressed", key === card.key);
      tab.addEventListener("click", () => {
        chosen = key;
        void look();
      });
      return tab;
    }),
  );
  list.setAttribute("aria-label", card.name);
  list.replaceChildren(...(card.key === "GiftRankCard" ? rank(gifts) : gifts.map(given)));
});

const given = ({ nick, name, count }) => line(nick, `${name} × ${count}`);

function rank(gifts) {
  const sums = new Map();
  for (const { nick, count } of gifts) sums.set(nick, (sums.get(nick) ?? 0) + count);
  return [...sums]
    .toSorted(([, a], [, b]) => b - a)
    .map(([nick, sum], index) => line(`${index + 1}. ${nick}`, String(sum)));
}

function line(first, second) {
  const element = document.createElement("li");
  const name = document.createElement("span");
  name.className = "cut";
  name.textContent = first;
  element.append(name, second);
  return element;
}
