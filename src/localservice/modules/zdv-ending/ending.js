import { element, sign } from "#localservice/modules/element.js";
import { onProperties } from "#localservice/modules/frame.js";
import { followRoom, timeOnAir } from "#localservice/modules/room.js";

const find = (selector) => document.querySelector(selector);
const SHOWN_GIVERS = 5;
/** The ranking stands above the advice, if it comes in time. */
const RANKED_WITHIN = 1000;
let leave;
let hasCome;
const ranked = new Promise((resolve) => {
  hasCome = resolve;
  setTimeout(resolve, RANKED_WITHIN);
});

/** Headings with what helps; advice stands alone or between separators. */
function showReview({ exceptionData = [] } = {}) {
  find("ul").replaceChildren(
    ...exceptionData.map(({ desc, data }) => {
      const advice = data.map((each) => [each.data?.text ?? each.text, each.separator ?? "；"]);
      const separator = advice[0]?.[1] ?? "";
      const words = advice.map(([text]) => text).join(separator);
      return element("li", {}, sign("warning"), element("div", {}, element("b", {}, desc), words));
    }),
  );
}

followRoom((room) => {
  document.body.toggleAttribute("data-wide", room.landscape);
  find("header p").textContent = room.title;
  const figures = {
    直播时长: timeOnAir(room),
    观看人数: room.visitors.toLocaleString("en"),
    互动消息: room.said.toLocaleString("en"),
  };
  find("dl").replaceChildren(
    ...Object.entries(figures).map(([name, value]) =>
      element("div", {}, element("dd", {}, value), element("dt", {}, name)),
    ),
  );
  const givers = room.givers.slice(0, SHOWN_GIVERS);
  find("ol").replaceChildren(
    ...givers.map(({ nick, sum }, index) =>
      element(
        "li",
        {},
        element("i", {}, index + 1),
        element("span", { className: "cut" }, nick),
        element("em", {}, sum.toLocaleString("en")),
      ),
    ),
  );
  // what is read already stays where it is
  if (givers.length > 0 && find("ol").hidden && find("ul").hasChildNodes())
    find("#rest").dataset.late = "";
  for (const part of [find("h2"), find("ol")]) part.hidden = givers.length === 0;
  hasCome();
});

// what the window itself knows is there also when the service does not tell of the live
onProperties(({ close, reviewData }) => {
  void ranked.then(() => showReview(reviewData));
  leave = () => close(true);
  find("button").disabled = false;
});
find("button").addEventListener("click", () => leave());
