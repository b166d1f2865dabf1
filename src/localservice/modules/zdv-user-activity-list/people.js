import { element, fill, sign } from "#localservice/modules/element.js";
import { followRoom, speakers } from "#localservice/modules/room.js";

/** Who is there, the most talkative first. Each opens the window about him, where there is one. */
followRoom((room, { handleUserItemClick: open }) => {
  const watching = room.watching.toLocaleString("en");
  document.querySelector("[role=status]").textContent = `在线 ${watching} 人`;
  const rowOf = ([nick, count]) => {
    const name = element(open ? "button" : "span", { className: "cut" }, nick);
    if (open) name.addEventListener("click", () => open({ userNickname: nick }));
    const row = element("li", {}, name, element("small", {}, `发言 ${count}`));
    if (open) row.append(sign("right"));
    return row;
  };
  fill(document.querySelector("ol"), speakers(room).map(rowOf));
});
