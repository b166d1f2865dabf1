import { element, fill, sign } from "#localservice/modules/element.js";
import { followRoom } from "#localservice/modules/room.js";

const SHOWN = 100;

/** Who is there, the most talkative first. Each opens the window about him, where there is one. */
followRoom((room, { handleUserItemClick: open }) => {
  const watching = room.watching.toLocaleString("en");
  document.querySelector("[role=status]").textContent = `在线 ${watching} 人`;
  const rowOf = ({ nick, sum }) => {
    const name = element(open ? "button" : "span", { className: "cut" }, nick);
    if (open) name.addEventListener("click", () => open({ userNickname: nick }));
    const row = element("li", {}, name, element("small", {}, `发言 ${sum.toLocaleString("en")}`));
    if (open) row.append(sign("right"));
    return row;
  };
  fill(document.querySelector("ol"), room.speakers.slice(0, SHOWN).map(rowOf));
});
