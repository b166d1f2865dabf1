/*
 * Checks, under fake time and with a stub connection, that several findings of one examination are
 * delivered spaced apart.
 */
import { expect, onTestFinished, test, vi } from "vitest";

import type { Connection } from "#platform/media/client/nativeObject.ts";
import { machineOperations } from "#platform/media/client/operations/machine.ts";

test("of all that one examination finds the host hears one after the other", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const found = [1, 2, 3].map((tips_type) => ({ type: 4, data: { tips_type } }));
  // `isPushing` must be true, or the examination returns before it requests anything.
  const mirror = { state: { running: { isPushing: true } }, request: async () => found };
  const deliver = vi.fn();
  const connection = { mirror, callbacks: { deliver } } as unknown as Connection;
  machineOperations(connection).StartExceptionDetect(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(deliver).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000); // the program hears no other one for so long
  expect(deliver).toHaveBeenCalledTimes(1);
  // Deliveries fall at 10,000, 11,200 and 12,400 ms: one by 11,000, three by 13,000, before the
  // next examination at 20,000.
  await vi.advanceTimersByTimeAsync(2000);
  expect(deliver).toHaveBeenCalledTimes(3);
});
