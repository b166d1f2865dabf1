import { expect, test } from "vitest";

import { plainLooks } from "#streaming/direction/answers/plainLooks.ts";

test("goods keep their colours", () => {
  const on = { isOpenSkinBeauty: true, uniAlphaType: 2, blurAlphaType: 0 };
  const cases: [object, boolean, object][] = [
    [on, false, { lutFactor: 0, isOpenSkinBeauty: false }],
    [on, true, { lutFactor: 0, uniAlphaType: 1 }],
    [{ ...on, isOpenSkinBeauty: "false" }, true, { lutFactor: 0 }],
  ];
  for (const [now, sparesGoods, plain] of cases)
    expect(plainLooks({ ...now }, sparesGoods)).toEqual(plain);
});
