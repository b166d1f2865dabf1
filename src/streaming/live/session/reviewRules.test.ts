import { expect, test } from "vitest";

import { assembleReview } from "#streaming/live/session/reviewRules.ts";

const close = { suggestionType: "close", text: "关闭其他程序" };
const cable = { suggestionType: "cable", text: "使用网线" };
const tips = {
  5: { type: 5, reviewType: "smooth", reviewData: [close, cable] },
  13: { type: 13, reviewType: "smooth", reviewData: [close] },
  12: { type: 12, reviewType: 2, reviewData: [cable] },
  16: { type: 16, reviewType: "unknown" },
};
const headings = {
  smooth: { type: "smooth", desc: "画面卡顿", needMerge: true, mergeSeparator: "；" },
  2: { type: 2, desc: "网络异常" },
};

test("the review names each trouble under its heading, and each piece of advice once", () => {
  expect(assembleReview(["5", "12", "13", "16", "99"], tips, headings)).toEqual({
    exceptionData: [
      {
        desc: "画面卡顿",
        data: [
          { data: close, separator: "；" },
          { data: cable, separator: "；" },
        ],
      },
      { desc: "网络异常", data: [cable] },
    ],
  });
  expect(assembleReview([], tips, headings)).toEqual({ exceptionData: [] });
});
