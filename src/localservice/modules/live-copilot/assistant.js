import { element, sign } from "#localservice/modules/element.js";
import {
  answerRequests,
  onEvents,
  onProperties,
  request,
  tell,
} from "#localservice/modules/frame.js";

/** An assistant that understands a few wishes and carries each out in the program. */

const find = (selector) => document.querySelector(selector);
const BY_ASSISTANT = 3;
const BEAUTY = "qstbeauty_pyxo_filter";
const STEP = 0.2;

/** What the host can wish for: on a button, or in his own words. */
const wishes = [
  { name: "检测直播间", icon: "check", words: /检测|诊断|问题|检查/, run: diagnose },
  { name: "看看画面", icon: "camera", words: /画面|截图|摄像头/, run: showCamera },
  { name: "磨皮强一点", icon: "more", words: /磨皮.*(强|高|多)|皮肤/, run: () => smooth(STEP) },
  { name: "磨皮弱一点", icon: "less", words: /磨皮/, run: () => smooth(-STEP) },
  {
    name: "打开混音器",
    icon: "mixer",
    words: /混音|声音|音量|麦克风/,
    run: () => open("volcontrol-detail"),
  },
];

let live = {};
/** As the next page gets them: `{ from, text, picture?, findings? }`. */
let messages = [];

function say(message) {
  messages.push(message);
  document.body.classList.add("talks");
  find("#chat").append(draw(message));
  showNewest();
}
const showNewest = () => find("#chat").lastElementChild.scrollIntoView();
const reply = (text, more) => say({ from: "assistant", text, ...more });

function draw({ from, text, picture, findings = [] }) {
  const item = element("li", {}, element(findings.length > 0 ? "h2" : "p", { textContent: text }));
  item.dataset.from = from;
  if (picture) {
    const image = element("img", { src: picture, alt: "摄像头画面" });
    image.addEventListener("load", showNewest);
    item.append(image);
  }
  item.append(...findings.map(drawFinding));
  return item;
}

function drawFinding({ title, desc, tip, canMend }) {
  const words = element(
    "div",
    { className: "grow" },
    element("b", { textContent: title }),
    element("p", { className: "dim", textContent: desc }),
  );
  const row = element("div", { className: "finding" }, sign("warning"), words);
  if (canMend) {
    const button = element("button", { textContent: "一键优化" });
    button.addEventListener("click", () => attempt(() => mend(tip)));
    row.append(button);
  }
  return row;
}

/** What fails is told in the host's words. */
async function attempt(work) {
  try {
    await work();
  } catch {
    reply("这件事没有办成，请稍后再试");
  }
}

async function mend(tip) {
  const { content, success } = await request("client-auto-optimize", tip);
  reply(content || (success ? "已为您打开" : "这个问题需要您自己处理"));
}

const PATIENCE = 60_000;
/** What the running examination has found; nothing while none runs. */
let found;

async function diagnose() {
  if (found) return;
  const own = [];
  found = own;
  setTimeout(() => {
    if (found !== own) return;
    found = undefined;
    reply("检测没有完成，请稍后再试");
  }, PATIENCE);
  reply("正在检测设备、元素、声音、网络和视频…");
  const task = { detectMode: BY_ASSISTANT, isBatchCallback: true };
  tell("call-napi-function", { functionName: "StartBeforeLiveDetect", params: [task] });
}

function takeResult({ tips, isEnd }) {
  if (!found) return;
  found.push(...tips.filter(({ isException }) => String(isException) === "true"));
  if (String(isEnd) !== "true") return;
  const findings = found.map(describe);
  found = undefined;
  if (findings.length === 0) reply("检测完了，一切正常，可以放心开播");
  else reply(`检测完了，发现${findings.length}个问题：`, { findings });
}

function describe(tip) {
  const known = live.beforeLiveDetectConfig?.detectTipConfig ?? [];
  const { title, desc, actionType } =
    known.find(({ type }) => `${type}` === `${tip.tipType}`) ?? {};
  const names = [...(tip.args?.names ?? [])];
  return {
    title: title ?? "发现异常",
    desc: (desc ?? "").replaceAll("{PLACE_HOLDER}", () => names.shift() ?? ""),
    tip,
    canMend: Boolean(actionType),
  };
}

async function showCamera() {
  const { url } = await request("get-snapshot", {});
  if (url) reply("这是摄像头现在的画面：", { picture: url });
  else reply("当前场景里没有可以截图的摄像头");
}

/** For the camera in front, which needs no name. */
const callEngine = (functionName, ...params) =>
  request("call-napi-function", { functionName, params: ["", "", ...params] });

async function smooth(step) {
  const { ret, settings } = await callEngine("AiCopilotGetSettings");
  const beauty = settings?.[BEAUTY];
  if (!ret || !beauty) {
    reply("当前场景里没有摄像头");
    return;
  }
  const before = beauty.isOpenSkinBeauty ? beauty.blurAlpha : 0;
  const blurAlpha = Math.min(1, Math.max(0, Number((before + step).toFixed(2))));
  await callEngine("AiCopilotSetSettings", { [BEAUTY]: { isOpenSkinBeauty: true, blurAlpha } });
  reply(`磨皮已从${Math.round(before * 100)}%调到${Math.round(blurAlpha * 100)}%`);
}

async function open(type) {
  const isOpen = await request("open-window", "browser-window", type);
  reply(isOpen ? "已为您打开" : "这个窗口打不开");
}

/** Or one of the toolbox's tools, by its name. */
async function understand(words) {
  const wish = wishes.find((each) => each.words.test(words));
  if (wish) {
    await wish.run();
    return;
  }
  const tools = await request("get-live-tools");
  const tool = tools.find(({ name }) => words.includes(name));
  if (!tool) {
    reply("我还不会这个。可以让我检测直播间、看看画面、调整磨皮，或打开直播工具");
    return;
  }
  const isOpen = await request("open-window", "live-toolbox", tool.id);
  reply(isOpen ? `已为您打开${tool.name}` : `${tool.name}打不开`);
}

find("#wishes").append(
  ...wishes.map(({ name, icon, run }) => {
    const button = element("button", {
      innerHTML: `<svg aria-hidden="true"><use href="#icon-${icon}" /></svg>${name}`,
    });
    button.addEventListener("click", () => {
      say({ from: "host", text: name });
      void attempt(run);
    });
    return button;
  }),
);
// in one row a plain wheel reaches the last of them, too
find("#wishes").addEventListener("wheel", ({ currentTarget, deltaY }) => {
  currentTarget.scrollLeft += deltaY;
});
find("form button").append(sign("send"));
find("form").addEventListener("submit", (event) => {
  event.preventDefault();
  const { words } = event.target.elements;
  const text = words.value.trim();
  if (!text) return;
  words.value = "";
  say({ from: "host", text });
  void attempt(() => understand(text));
});

answerRequests({
  "get-copilot-chat-history": () => ({ messages, messageInteractionMap: {} }),
});
onEvents({
  "before-live-detect-result": takeResult,
  "exception-occur": ({ desc, data }) =>
    reply("我发现了一个问题：", { findings: [{ ...describe(data), desc }] }),
});

let isLoaded = false;
onProperties(async ({ platformBridges, onLoaded }) => {
  live = platformBridges.zdv;
  if (isLoaded) return;
  isLoaded = true;
  find("form").elements.words.focus();
  const before = await request("get-cached-chat-history");
  for (const message of before?.messages ?? []) say(message);
  onLoaded();
});
