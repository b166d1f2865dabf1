import { element, fill } from "#localservice/modules/element.js";
import { followRoom } from "#localservice/modules/room.js";

const find = (selector) => document.querySelector(selector);

/** One viewer: how much he has given and said in this live, and his newest words. */
followRoom(({ comments, givers, speakers }, { userInfo }) => {
  const nick = userInfo?.userNickname ?? "";
  const sumIn = (ranking) => ranking.find((each) => each.nick === nick)?.sum ?? 0;
  const said = comments.filter(({ publisherNick }) => publisherNick === nick);
  find("h1").textContent = nick;
  find("#said").textContent = sumIn(speakers);
  find("#given").textContent = sumIn(givers);
  fill(
    find("ol"),
    said.toReversed().map(({ content }) => element("li", {}, content)),
  );
});
