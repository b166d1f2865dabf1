import { expect, test } from "vitest";

import type { CallRow } from "#gateway/protocol/call.ts";
import { tokenIn } from "#gateway/protocol/cookies.ts";
import { callAt, callPath, gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { isSessionFailure, RetMark, RetText, retHolds } from "#gateway/protocol/ret.ts";
import { signCall } from "#gateway/protocol/sign.ts";

test("the signature covers token, time, key and data, Chinese text included", () => {
  const call = { token: "abc", time: 1700000000000, appKey: "1", data: '{"name":"直播"}' };
  // printf 'abc&1700000000000&1&{"name":"直播"}' | sha256sum
  expect(signCall(call)).toBe("3923cb5555c64dcdf47d0719d6ff3e0bdd052ddcef462e1ada5085d25bc22b33");
  for (const other of [{ token: "abd" }, { time: 1 }, { appKey: "2" }, { data: "{}" }])
    expect(signCall({ ...call, ...other })).not.toBe(signCall(call));
});

test.each([
  ["abc_123", "abc"],
  ["abc_123;x_y", "abc"],
  ["", ""],
  [undefined, ""],
])("the token in %j is %j", (value, token) => {
  expect(tokenIn(value)).toBe(token);
});

test("a path finds its call, with the help of what the call always says", () => {
  for (const [name, call] of Object.entries(gatewayCalls as Record<string, CallRow>))
    expect(callAt(callPath(call), call.fixed)).toBe(name);
});

test("the service's own texts carry the marks by which the client knows them", () => {
  const marked = (Object.keys(RetMark) as (keyof typeof RetMark)[]).filter(
    (name): name is keyof typeof RetMark & keyof typeof RetText => name in RetText,
  );
  expect(marked.filter((name) => !retHolds([RetText[name]], RetMark[name]))).toEqual([]);
  expect(isSessionFailure([RetText.SESSION_INVALID])).toBe(true);
  expect(isSessionFailure([RetText.TOKEN_EXPIRED])).toBe(false);
});
