import { element, fill, sign } from "#localservice/modules/element.js";
import { followRoom } from "#localservice/modules/room.js";

/** Who is there, the most talkative first. Each opens the window about him, where there is one. */
followRoom(({ watching, comments, hostId }, { handleUserItemClick: open }) => {
  document.querySelector("[role=status]").textContent = `在线 ${watching.toLocaleString("en")} 人`;
  const people = new Map();
  for (const { publisherId, publisherNick } of comments)
    if (publisherId !== hostId) people.set(publisherNick, (people.get(publisherNick) ?? 0) + 1);
  const rowOf = ([nick, count]) => {
    const name = element(open ? "button" : "span", { className: "cut" }, nick);
    if (open) name.addEventListener("click", () => open({ userNickname: nick }));
    const row = element("li", {}, name, element("small", {}, `发言 ${count}`));
    if (open) row.append(sign("right"));
    return row;
  };
  fill(document.querySelector("ol"), [...people].toSorted(([, a], [, b]) => b - a).map(rowOf));
});
