import { ask, invoke, onProperties } from "#localservice/modules/frame.js";

const find = (selector) => document.querySelector(selector);
const form = find("form");
const fields = form.elements;
const status = find("[role=status]");
const article = find("template").content.firstElementChild;
const READY = 0;
const LIVING = 1;

let properties = {};
/** The live in the form; nothing for a new one. */
let edited;

onProperties(async (next) => {
  const before = properties;
  properties = next;
  const { autoChoice, visible } = next;
  if (autoChoice?.liveId && autoChoice.liveId !== before.autoChoice?.liveId)
    await chooseAtOnce(autoChoice);
  if (!visible || (before.visible && before.liveId === next.liveId)) return;
  const lives = await listLives();
  if (before.visible) return;
  if (!lives) showList(true);
  else if (next.editMode) openForm(lives.find(({ id }) => id === next.liveId));
  else if (next.createMode || lives.length === 0) openForm();
  else showList(true);
});

function choose(live) {
  invoke("livedetail", { mode: "select", newLiveDetail: live });
}

async function chooseAtOnce({ liveId, onSuccess, onFailure }) {
  try {
    const live = (await ask("/lives")).find(({ id }) => id === liveId);
    if (!live || live.roomStatus > LIVING) throw new Error("场次不存在或已结束");
    choose(live);
    onSuccess(liveId);
  } catch (error) {
    onFailure({ type: "choose", err_info: error.message });
  }
}

/** The lives that can still be had, drawn as rows; nothing when the service does not tell. */
async function listLives() {
  status.textContent = "";
  try {
    const lives = (await ask("/lives")).filter(({ roomStatus }) => roomStatus <= LIVING);
    find("#lives").replaceChildren(...lives.map(rowOf));
    status.textContent = lives.length ? `共 ${lives.length} 场` : "还没有场次";
    return lives;
  } catch (error) {
    status.textContent = error.message;
    return undefined;
  }
}

function rowOf(live) {
  const row = article.cloneNode(true);
  row.setAttribute("aria-current", String(live.id === properties.liveId));
  row.querySelector("h2").textContent = live.title;
  const time = new Date(live.appointmentTime).toLocaleString("zh-CN", {
    dateStyle: "medium",
    timeStyle: "short",
  });
  row.querySelector("p").textContent = [
    live.roomStatus === READY ? "未开播" : "直播中",
    time,
    live.landscape ? "横屏" : "竖屏",
  ].join(" · ");
  row.querySelector("[data-do=edit]").addEventListener("click", () => openForm(live));
  row.querySelector("[data-do=choose]").addEventListener("click", () => choose(live));
  return row;
}

function showList(shown) {
  find("#list").hidden = !shown;
  form.hidden = shown;
}

function openForm(live) {
  edited = live;
  showList(false);
  find("output").value = "";
  for (const hint of form.querySelectorAll("small")) hint.hidden = true;
  fields.title.value = live?.title ?? "";
  const time = new Date(live?.appointmentTime ?? Date.now());
  // the field takes local time without a zone
  time.setMinutes(time.getMinutes() - time.getTimezoneOffset());
  fields.appointmentTime.value = time.toISOString().slice(0, 16);
  fields.landscape.value = live?.landscape ? "yes" : "";
  fields.onlyPrivacy.checked = live?.onlyPrivacy ?? false;
  fields.title.focus();
}

find("#new").addEventListener("click", () => openForm());
find("#cancel").addEventListener("click", async () => {
  // without a list behind it the form was all there was
  if (properties.editMode || (await listLives())?.length === 0) {
    invoke("livedetail", { mode: "cancel" });
    return;
  }
  showList(true);
});
// the dialog around this page hears no key that is pressed in it
addEventListener("keydown", ({ key }) => {
  if (key === "Escape") invoke("livedetail", { mode: "cancel" });
});
/** What is missing is said under its field. */
function isFilledIn() {
  const missing = [fields.title, fields.appointmentTime].filter(({ value }) => !value.trim());
  for (const hint of form.querySelectorAll("small"))
    hint.hidden = !missing.some(({ id }) => id === hint.getAttribute("for"));
  missing[0]?.focus();
  return missing.length === 0;
}

form.addEventListener("submit", async (event) => {
  event.preventDefault();
  if (!isFilledIn()) return;
  const plan = {
    title: fields.title.value,
    appointmentTime: new Date(fields.appointmentTime.value).getTime(),
    landscape: fields.landscape.value === "yes",
    onlyPrivacy: fields.onlyPrivacy.checked,
  };
  try {
    const live = edited ? await ask(`/lives/${edited.id}`, plan, "PUT") : await ask("/lives", plan);
    // the current live changed, or a new one is there to be used; any other is only back in the list
    if (!edited) invoke("livedetail", { mode: "create", liveId: live.id });
    else if (live.id === properties.liveId) invoke("livedetail", { mode: "edit", liveId: live.id });
    await listLives();
    showList(true);
  } catch (error) {
    find("output").value = error.message;
  }
});
