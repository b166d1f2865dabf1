import { element, fill } from "#localservice/modules/element.js";
import { followRoom } from "#localservice/modules/room.js";

const find = (selector) => document.querySelector(selector);

/** One viewer: what he has given and said in this live. */
followRoom(({ comments, gifts }, { userInfo }) => {
  const nick = userInfo?.userNickname ?? "";
  const said = comments.filter(({ publisherNick }) => publisherNick === nick);
  find("h1").textContent = nick;
  find("#said").textContent = said.length;
  find("#given").textContent = gifts.filter((gift) => gift.nick === nick).length;
  fill(
    find("ol"),
    said.toReversed().map(({ content }) => element("li", {}, content)),
  );
});
