import { followRoom } from "#localservice/modules/room.js";

/** One viewer: what he has given and said in this live. */
followRoom(({ comments, gifts }, { userInfo }) => {
  const nick = userInfo?.userNickname ?? "";
  const said = comments.filter(({ publisherNick }) => publisherNick === nick);
  const given = gifts.filter((gift) => gift.nick === nick);
  document.querySelector("h2").textContent = nick;
  document.querySelector("[role=status]").textContent =
    `发言 ${said.length} · 礼物 ${given.length}`;
  document.querySelector("ol").replaceChildren(
    ...said.toReversed().map(({ content }) => {
      const line = document.createElement("li");
      line.textContent = content;
      return line;
    }),
  );
});
