import { onProperties } from "#localservice/modules/frame.js";
import { followRoom } from "#localservice/modules/room.js";

const find = (selector) => document.querySelector(selector);
const pair = (value) => String(value).padStart(2, "0");
let leave = () => {};

/** Headings with what helps; advice stands alone or between separators. */
function showReview({ exceptionData = [] } = {}) {
  find("ul").replaceChildren(
    ...exceptionData.map(({ desc, data }) => {
      const row = document.createElement("li");
      const heading = document.createElement("strong");
      heading.textContent = desc;
      const advice = data.map((each) => [each.data?.text ?? each.text, each.separator ?? "；"]);
      const separator = advice[0]?.[1] ?? "";
      row.append(heading, advice.map(([text]) => text).join(separator));
      return row;
    }),
  );
}

followRoom((room) => {
  find("header p").textContent = room.title;
  const seconds = Math.max(0, Math.round(((room.endTime ?? Date.now()) - room.startTime) / 1000));
  const figures = [
    [
      "直播时长",
      [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(Math.floor).map(pair).join(":"),
    ],
    ["观看人数", room.visitors],
    ["互动消息", room.comments.length],
  ];
  find("dl").replaceChildren(
    ...figures.map(([name, value]) => {
      const figure = document.createElement("div");
      const [label, number] = [document.createElement("dt"), document.createElement("dd")];
      label.textContent = name;
      number.textContent = value;
      figure.append(label, number);
      return figure;
    }),
  );
});

// what the window itself knows is there also when the service does not tell of the live
onProperties(({ close, reviewData }) => {
  showReview(reviewData);
  leave = () => close(true);
});
find("button").addEventListener("click", () => leave());
