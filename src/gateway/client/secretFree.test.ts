import { expect, test } from "vitest";

import { secretFree } from "#gateway/client/secretFree.ts";

test("a logged call keeps its meaning and loses its secrets", () => {
  const call = {
    api: "vgate.x",
    appKey: "73160594",
    data: JSON.stringify({ accessKey: "k", accessToken: "t", conversationIds: '["1005_1#3"]' }),
    ext_querys: { c: "abc_1" },
  };
  expect(secretFree(call)).toEqual({
    ...call,
    data: '{"accessKey":"***","accessToken":"***","conversationIds":"[\\"1005_1#3\\"]"}',
    ext_querys: { c: "***" },
  });
  expect(secretFree({ data: '{"uuid":"deep"}' }, ["uuid"])).toEqual({ data: '{"uuid":"***"}' });
  expect(secretFree({ ret: ["FAIL::{nothing"], responseHeaders: "set-cookie: a=b" })).toEqual({
    ret: ["FAIL::{nothing"],
    responseHeaders: "***",
  });
});
