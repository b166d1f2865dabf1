import { expect, test } from "vitest";

import { applyHotStreamPushUserId } from "#pages/linkmicList/hotStreamUser.ts";

const unit = (...subUnitHotStreamInfoList: object[]) => ({ subUnitHotStreamInfoList });

test.each([
  [
    "the last device that sends",
    [
      unit({ subStreamStatus: 1, subUnitQvrtIdStr: "1" }),
      unit({ subStreamStatus: true, subUnitQvrtIdStr: "2" }, { subUnitQvrtIdStr: "3" }),
    ],
    "2",
  ],
  ["nobody sends", [unit({ subUnitQvrtIdStr: "3" })], undefined],
  ["one without a name", [unit({ subStreamStatus: 1 })], undefined],
])("%s", (_, unitHotStreamInfoList, pushUserId) => {
  const moreHotStreamUrl = JSON.stringify({ unitHotStreamInfoList });
  const [host] = applyHotStreamPushUserId([{ userId: "9", userNick: "a", moreHotStreamUrl }]);
  expect(host?.pushUserId).toBe(pushUserId);
});

test("a text that says nothing changes nothing", () => {
  const host = { userId: "9", userNick: "a", moreHotStreamUrl: "{" };
  expect(applyHotStreamPushUserId([host])).toEqual([host]);
  expect(applyHotStreamPushUserId(undefined)).toEqual([]);
});
