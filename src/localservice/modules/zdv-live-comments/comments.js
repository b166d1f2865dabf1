import { ask, offerWindow } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

const list = document.querySelector("ol");
const form = document.querySelector("form");
const NEAR = 40;
let liveId;

const look = followRoom((room, properties) => {
  offerWindow("comment-page", properties.lists?.length === 1);
  const isFirst = room.id !== liveId;
  if (isFirst) list.replaceChildren();
  liveId = room.id;
  const known = new Set([...list.children].map((line) => line.id));
  const fresh = room.comments.filter(({ commentId }) => !known.has(`c${commentId}`));
  if (fresh.length === 0) return;
  if (!isFirst) properties.onNewCommentsCallback?.(fresh);
  // who reads further up stays there
  const isAtEnd = list.scrollHeight - list.scrollTop - list.clientHeight < NEAR;
  list.append(...fresh.map((comment) => lineOf(comment, room.hostId)));
  while (list.children.length > room.comments.length) list.firstElementChild.remove();
  if (isAtEnd) list.scrollTop = list.scrollHeight;
});

function lineOf({ commentId, publisherId, publisherNick, content }, hostId) {
  const line = document.createElement("li");
  line.id = `c${commentId}`;
  line.toggleAttribute("data-host", publisherId === hostId);
  const name = document.createElement("b");
  name.textContent = publisherNick;
  line.append(name, content);
  return line;
}

form.addEventListener("submit", async (event) => {
  event.preventDefault();
  const field = form.elements.content;
  const content = field.value;
  field.value = "";
  field.setCustomValidity("");
  try {
    await ask(`/lives/${liveId}/comments`, { content });
    await look();
  } catch (error) {
    // nothing that was typed is lost
    field.value = content;
    field.setCustomValidity(error.message);
    field.reportValidity();
  }
});
