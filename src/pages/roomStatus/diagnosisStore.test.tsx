/*
 * Runs a fresh store through a forced finish and checks the final state against how many
 * categories answered and whether they reported exceptions.
 */
import { expect, test } from "vitest";

import { DetectMode, DiagnosisState } from "#common/diagnosis.ts";
import { DiagnosisStore } from "#pages/roomStatus/diagnosisStore.ts";

test.each([
  ["stopped before its end praises nothing", 2, false, DiagnosisState.STOPPED],
  ["that was stopped keeps what it has found", 2, true, DiagnosisState.ERROR],
  ["of everything may praise", Infinity, false, DiagnosisState.EXCELLENT],
])("a diagnosis %s", (_, examined, isException, status) => {
  const store = new DiagnosisStore();
  store.start();
  // slice with Infinity takes the whole order, so no category is left without an answer.
  for (const mainType of store.order.slice(0, examined))
    store.take({
      detectMode: DetectMode.DEFAULT,
      mainType,
      isEnd: false,
      tips: [{ tipType: 1, isException }],
    });
  store.finish(true);
  expect(store.status).toBe(status);
});
