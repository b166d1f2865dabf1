import { expect, test } from "vitest";

import { inTurn } from "#gateway/client/vgate/turns.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";

test("what protects a host on the air is sent at once beside any number of slow calls; the others follow in order", async () => {
  const sent: string[] = [];
  const answers: (() => void)[] = [];
  const slow = (api: string) =>
    inTurn(api, () => {
      sent.push(api);
      return new Promise<void>((answer) => answers.push(answer));
    });
  const all = ["1", "2", "3", "4", "5", "6"].map(slow);
  const token = gatewayCalls.fetchPushToken.api;
  all.push(slow(token));
  expect(sent).toEqual(["1", "2", "3", "4", token]);
  while (answers.length > 0) {
    answers.shift()!();
    await new Promise((done) => setTimeout(done));
  }
  await Promise.all(all);
  expect(sent.slice(5)).toEqual(["5", "6"]);
});
