import { offerWindow } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

/** Who is there, the most talkative first. */
followRoom(({ watching, comments, hostId }, properties) => {
  offerWindow("active-user-page", properties.lists?.length === 1);
  document.querySelector("[role=status]").textContent = `在线 ${watching} 人`;
  const people = new Map();
  for (const { publisherId, publisherNick } of comments)
    if (publisherId !== hostId) people.set(publisherNick, (people.get(publisherNick) ?? 0) + 1);
  document.querySelector("ol").replaceChildren(
    ...[...people]
      .toSorted(([, a], [, b]) => b - a)
      .map(([nick, count]) => {
        const line = document.createElement("li");
        const name = document.createElement(properties.handleUserItemClick ? "a" : "span");
        name.className = "cut";
        name.textContent = nick;
        if (properties.handleUserItemClick) {
          name.href = "#";
          name.addEventListener("click", () =>
            properties.handleUserItemClick({ userNickname: nick }),
          );
        }
        line.append(name, `发言 ${count}`);
        return line;
      }),
  );
});
