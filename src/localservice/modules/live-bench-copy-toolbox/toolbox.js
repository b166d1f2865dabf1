/*
 * Runs the toolbox page, where a host starts calls, opens other windows, draws a lottery winner or
 * puts a sticker on the picture. One table of tools feeds the tiles, the list given to the
 * surrounding window and the opening of a tool, whether by a click or by request. The chosen live
 * is shared state that followRoom keeps up to date, and tools that open no window need it. Two
 * tools have forms in the page, whose work reports its success or failure in the form.
 */
import { answerRequests, ask, invoke, once } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

const find = (selector) => document.querySelector(selector);

/** Opens the list of people for that kind of call; the workbench decides whether it may. */
const call = (type) => async () => invoke("linkmic", { data: { "linkmic-type": type } });

/** A tool without a form of its id does its work at once; one that `opens` a window needs no live. */
const groups = [
  {
    title: "互动",
    tools: [
      { id: "fans", title: "粉丝连麦", run: call(1) },
      { id: "host", title: "主播连线", run: call(0) },
      { id: "contest", title: "主播PK", run: call(2) },
      { id: "hosts", title: "多人连麦", run: call(3) },
      { id: "contests", title: "多人PK", run: call(5) },
      { id: "lottery", title: "抽奖" },
      { id: "watch", title: "观众视角", run: watch },
    ],
  },
  {
    title: "画面",
    tools: [
      { id: "sticker", title: "贴片" },
      { id: "props", title: "特效道具", opens: "materialboard" },
      { id: "decorate", title: "AI装修", opens: "aidecorateboard" },
      { id: "record", title: "快捷录制", opens: "userrecord" },
    ],
  },
  {
    title: "声音",
    tools: [
      { id: "music", title: "音乐播放", opens: "music" },
      { id: "effects", title: "氛围音效", opens: "atmosphereaudioboard" },
      { id: "voice", title: "语音播报", opens: "audioplayout" },
      { id: "lyrics", title: "歌词助手", opens: "lyrichelper" },
    ],
  },
];
const tools = groups.flatMap((group) => group.tools);

let liveId = "";
// Both callbacks reach for the badge of a tile, so the tiles must be in the page when they run.
followRoom(
  ({ callers }) => mark("fans", callers),
  (next) => {
    // Compared before the new id is stored: those who waited in the last live must not be counted
    // for the next one.
    if (next.liveId !== liveId) mark("fans", 0);
    ({ liveId } = next);
  },
);

answerRequests({
  // Only id and title go out, because the run functions cannot be sent in a message between
  // windows.
  GET_TOOLS_LIST: () =>
    groups.map((group) => ({
      title: group.title,
      tools: group.tools.map(({ id, title }) => ({ id, title })),
    })),
  OPEN_TOOL: openTool,
});

async function openTool(id) {
  const tool = tools.find((each) => each.id === id);
  if (!tool) throw new Error(`no tool ${id}`);
  // Comes before the check for a live, so these tools work without one.
  if (tool.opens) {
    invoke(tool.opens, { innerInfo: { title: tool.title } });
    return;
  }
  if (!liveId) {
    invoke("showtoast", { data: { content: "请先选择场次" } });
    return;
  }
  // A tool with neither a window nor work of its own must have a form in the page with its id.
  if (tool.run) await tool.run();
  else show(tool.id);
}

/** That tool's form, or all tools. */
function show(id) {
  find("#tools").hidden = Boolean(id);
  // Called without an id, no form matches, so all are hidden and the tools come back.
  for (const form of document.forms) form.hidden = form.id !== id;
  if (id) find(`#${id}`).querySelector("input, .next").focus();
}

/** What viewers see, where they see it. */
async function watch() {
  const room = await ask(`/lives/${liveId}/room`);
  invoke("openexternalurl", { url: room.watch });
}

/**
 * The live is passed in and not read from the shared variable, so it is part of the wish that once
 * compares. After a lost answer, a press for the same live sends the same deed, and the service
 * can tell that it is no second draw.
 */
async function drawWinner(deed, live) {
  const { nick } = await ask(`/lives/${live}/winners`, {}, "POST", deed);
  const name = document.createElement("strong");
  name.textContent = nick;
  return ["恭喜 ", name, " 中奖！"];
}

const HEIGHT = 96;
const EDGE = 32;

/** The words on a card, as large as a programme 720 pixels wide wants them. */
function drawCard(words) {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d");
  const font = `600 44px ${getComputedStyle(document.body).fontFamily}`;
  context.font = font;
  // Words that measure 300.4 give a card of 301 + 64 = 365 pixels. Setting the size also clears
  // the canvas, so it must come before the drawing.
  canvas.width = Math.ceil(context.measureText(words).width) + 2 * EDGE;
  canvas.height = HEIGHT;
  context.font = font; // a canvas forgets it with its size
  context.fillStyle = "#fff9f0";
  context.beginPath();
  context.roundRect(0, 0, canvas.width, HEIGHT, 16);
  context.fill();
  context.fillStyle = "#2d4a52";
  context.textBaseline = "middle";
  context.fillText(words, EDGE, HEIGHT / 2 + 2);
  return canvas.toDataURL("image/png");
}

/**
 * Empty words send an empty picture, which takes the sticker down.
 */
async function putSticker(words) {
  const picture = words ? drawCard(words) : "";
  await ask(`/lives/${liveId}/sticker`, { picture }, "PUT");
  return words ? "已放进当前场景" : "已撤下";
}

/** A form's work, which says in it how that went, in words or parts of a page. */
function workOf(form, work) {
  const output = form.querySelector("output");
  const act = once(async (...wish) => {
    // Work may return one string or a list of strings and elements; wrapping and flattening makes
    // both a list of children.
    output.replaceChildren(...[await work(...wish)].flat());
    output.removeAttribute("data-failed");
  });
  // The failure is caught outside once, which must see it to keep the deed's id for the next try.
  // Caught inside, it would pass for success and the next press would get a new id.
  return (...wish) =>
    act(...wish).catch(({ message }) => {
      output.value = message;
      output.setAttribute("data-failed", "");
    });
}

function onSubmit(form, act) {
  form.addEventListener("submit", (event) => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    void act();
  });
}
const lottery = find("#lottery");
const draw = workOf(lottery, drawWinner);
onSubmit(lottery, () => draw(liveId));
const sticker = find("#sticker");
/**
 * The words are the wish, so new words go through at once while the same ones pressed twice in a
 * row are sent once.
 */
const put = workOf(sticker, (_deed, words) => putSticker(words));
onSubmit(sticker, () => put(sticker.elements.words.value));
find("#remove").addEventListener("click", () => put(""));

const icon = (id) => `<svg aria-hidden="true"><use href="#icon-${id}" /></svg>`;

find("#tools").append(
  ...groups.map((group) => {
    const section = document.createElement("section");
    const title = document.createElement("h2");
    title.textContent = group.title;
    section.append(title, ...group.tools.map(tileOf));
    return section;
  }),
);

function tileOf({ id, title }) {
  const tile = document.createElement("button");
  tile.dataset.tool = id;
  tile.innerHTML = `${icon(id)}${title}<mark hidden></mark>`;
  // A failure becomes a toast here, while the same function called by the window's request sends
  // it back as the answer.
  tile.addEventListener("click", () =>
    openTool(id).catch((error) =>
      invoke("showtoast", { data: { status: "error", content: error.message } }),
    ),
  );
  return tile;
}

/** How many wait for the host behind that tool. */
function mark(id, count) {
  const badge = find(`[data-tool=${id}] mark`);
  // Zero hides the badge, and so does a missing count.
  badge.hidden = !count;
  badge.textContent = count;
}

// Gives the forms of 抽奖 and 贴片 their heading and way back. Each needs a header inside the element
// with the tool's id, or loading stops here.
for (const { id, title } of tools.filter((tool) => !tool.run && !tool.opens)) {
  const back = document.createElement("button");
  // A button in a form submits it by default, which would start the work instead of going back.
  back.type = "button";
  back.setAttribute("aria-label", "返回");
  back.innerHTML = icon("back");
  // Wrapped so that the click event is not taken for a tool's id.
  back.addEventListener("click", () => show());
  const name = document.createElement("h2");
  name.textContent = title;
  find(`#${id} header`).append(back, name);
}
