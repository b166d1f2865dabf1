import { element } from "#localservice/modules/element.js";
import { ask, once } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

const list = document.querySelector("ol");
const form = document.querySelector("form");
const NEAR = 40;
/** Lines of the list; older ones go. */
const KEPT = 500;
let liveId;
/** The number of the newest line: the service counts on, and tells of old ones again and again. */
let newest = 0;

const look = followRoom((room, properties) => {
  const isFirst = room.id !== liveId;
  if (isFirst) {
    list.replaceChildren();
    isAtEnd = true;
    newest = 0;
  }
  liveId = room.id;
  const isFresh = ({ commentId }) => Number(commentId) > newest;
  const fresh = inOrder(room).filter(isFresh);
  const said = room.comments.filter(isFresh);
  list.append(...fresh.map((line) => lineOf(line, room.hostId)));
  list.hidden = !list.hasChildNodes();
  list.nextElementSibling.hidden = list.hasChildNodes();
  if (fresh.length === 0) return;
  newest = Number(fresh.at(-1).commentId);
  if (!isFirst && said.length > 0) properties.onNewCommentsCallback?.(said);
  while (list.children.length > KEPT) list.firstElementChild.remove();
  unread = isAtEnd || isFirst ? 0 : unread + fresh.length;
  showNewest();
});

/** Who reads further up stays there, and sees how much has come since. */
let isAtEnd = true;
let unread = 0;
const below = document.querySelector("#below");
list.addEventListener("scroll", () => {
  isAtEnd = list.scrollHeight - list.scrollTop - list.clientHeight < NEAR;
  if (isAtEnd) unread = 0;
  showUnread();
});
function showNewest() {
  if (isAtEnd) list.scrollTop = list.scrollHeight;
  showUnread();
}
function showUnread() {
  below.hidden = unread === 0;
  below.querySelector("span").textContent = `${unread} 条新消息`;
}
function goToEnd() {
  isAtEnd = true;
  unread = 0;
  showNewest();
}
addEventListener("resize", showNewest);
below.addEventListener("click", goToEnd);

/** What was said, and between it what was given: the service counts both in one row. */
function inOrder({ comments, gifts }) {
  const notices = gifts.map(({ id, nick, name, count }) => ({
    commentId: id,
    publisherNick: nick,
    content: `送出 ${name} x ${count.toLocaleString("en")}`,
    isNotice: true,
  }));
  return [...comments, ...notices].toSorted((a, b) => a.commentId - b.commentId);
}

function lineOf({ publisherId, publisherNick, content, isNotice }, hostId) {
  const name = element("span", { className: "cut" }, publisherNick);
  const line = element("li", {}, name, content);
  if (isNotice) line.dataset.kind = "notice";
  else if (publisherId === hostId) line.dataset.kind = "host";
  return line;
}

const send = once(async (deed, live, content) => {
  const field = form.elements.content;
  field.value = "";
  field.setCustomValidity("");
  try {
    await ask(`/lives/${live}/comments`, { content }, "POST", deed);
  } catch (error) {
    // nothing that was typed is lost
    field.value = content;
    field.setCustomValidity(error.message);
    field.reportValidity();
    throw error;
  }
  goToEnd(); // he wants to see his own words
  await look();
});
form.addEventListener("submit", (event) => {
  event.preventDefault();
  send(liveId, form.elements.content.value).catch(() => {}); // it stands at the field
});
