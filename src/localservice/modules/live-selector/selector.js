import { dayOf, daysFor, hourOf, nameOf } from "#localservice/modules/days.js";
import { element, fill } from "#localservice/modules/element.js";
import { ask, invoke, once, onProperties } from "#localservice/modules/frame.js";

const find = (selector) => document.querySelector(selector);
const form = find("form");
const fields = form.elements;
const status = find("[role=status]");
/** Of fields, each under its own. */
const hints = form.querySelectorAll("[data-for]");
const article = find("template").content.firstElementChild;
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

/** The lives that can still be had, the next one first; nothing when the service does not tell. */
async function listLives() {
  try {
    const lives = (await ask("/lives"))
      .filter(({ roomStatus }) => roomStatus <= LIVING)
      .toSorted((a, b) => a.appointmentTime - b.appointmentTime);
    status.textContent = `共 ${lives.length} 场`;
    fill(find("ul"), lives.map(rowOf));
    find(".empty").hidden = true;
    return lives;
  } catch (error) {
    status.textContent = "";
    fill(find("ul"), []);
    find(".empty p").textContent = error.message;
    return undefined;
  }
}

function rowOf(live) {
  const row = article.cloneNode(true);
  const put = (selector, ...content) => row.querySelector(selector).append(...content);
  row.ariaCurrent = live.id === properties.liveId;
  put("b", hourOf(live.appointmentTime));
  put("time", nameOf(live.appointmentTime));
  put("h2", live.title);
  if (live.roomStatus === LIVING) {
    const state = element("strong", {}, live.onAir ? "直播中" : "已暂停");
    state.toggleAttribute("data-paused", !live.onAir);
    put("p", state);
  }
  const shape = element("span", {}, live.landscape ? "横屏" : "竖屏");
  shape.dataset.shape = live.landscape ? "wide" : "tall";
  put("p", shape);
  if (live.onlyPrivacy) put("p", element("span", {}, "仅自己可见"));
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
  for (const hint of hints) hint.hidden = true;
  fields.title.value = live?.title ?? "";
  const time = live?.appointmentTime ?? Date.now();
  fields.day.replaceChildren(
    ...daysFor(time).map(([value, name]) => element("option", { value }, name)),
  );
  fields.day.value = dayOf(time);
  fields.time.value = hourOf(time);
  fields.landscape.value = live?.landscape ? "yes" : "";
  fields.onlyPrivacy.checked = live?.onlyPrivacy ?? false;
  find("#when").disabled = live?.roomStatus === LIVING;
  find("#shapes").disabled = live?.onAir ?? false;
  find("#locked").hidden = !live?.onAir;
  sayWhoSees();
  fields.title.focus();
}

/** On the air it is so at once. */
function sayWhoSees() {
  const isShown = edited?.onAir && edited.onlyPrivacy && !fields.onlyPrivacy.checked;
  const hint = find("#seen");
  hint.className = isShown ? "warns" : "dim";
  hint.textContent = isShown ? "保存后，观众马上就能看到这场直播" : "适合试播，观众看不到这场直播";
}
fields.onlyPrivacy.addEventListener("change", sayWhoSees);

find("#new").addEventListener("click", () => openForm());
find("#again").addEventListener("click", async () => {
  find("#list").hidden = true;
  await listLives();
  showList(true);
});
find("#cancel").addEventListener("click", async () => {
  // without a list behind it the form was all there was
  if (properties.editMode || (await listLives())?.length === 0) {
    invoke("livedetail", { mode: "cancel" });
    return;
  }
  showList(true);
});
// the dialog around this page hears no key that is pressed in a field; an open list takes it first
addEventListener("keydown", (event) => {
  if (event.key !== "Escape" || find("select:open")) return;
  event.preventDefault();
  invoke("livedetail", { mode: "cancel" });
});

/** What is missing is said under its field. */
function isFilledIn() {
  const missing = [fields.title, fields.time].filter(({ value }) => !value.trim());
  for (const hint of hints) hint.hidden = !missing.includes(fields[hint.dataset.for]);
  missing[0]?.focus();
  return missing.length === 0;
}

const save = once(async (deed, live, plan) => {
  const saved = live
    ? await ask(`/lives/${live}`, plan, "PUT")
    : await ask("/lives", plan, "POST", deed);
  // the current live changed, or a new one is there to be used; any other is only back in the list
  if (!live) invoke("livedetail", { mode: "create", liveId: saved.id });
  else if (live === properties.liveId) invoke("livedetail", { mode: "edit", liveId: live });
  await listLives();
  showList(true);
});
form.addEventListener("submit", (event) => {
  event.preventDefault();
  if (!isFilledIn()) return;
  const plan = {
    title: fields.title.value,
    appointmentTime: new Date(`${fields.day.value}T${fields.time.value}`).getTime(),
    landscape: fields.landscape.value === "yes",
    onlyPrivacy: fields.onlyPrivacy.checked,
  };
  save(edited?.id, plan).catch((error) => {
    find("output").value = error.message;
  });
});
