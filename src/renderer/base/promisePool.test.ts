import { expect, test } from "vitest";

import { promisePool } from "#renderer/base/promisePool.ts";

test("never more than the limit at a time, results in the tasks' order", async () => {
  let running = 0;
  let most = 0;
  const task = (result: number) => async () => {
    most = Math.max(most, ++running);
    await new Promise((done) => setTimeout(done, result % 2 ? 8 : 1));
    running--;
    if (result === 3) throw new Error("broken");
    return result;
  };
  const { promise } = promisePool({ promises: [1, 2, 3, 4, 5].map(task), limit: 2 });
  expect(await promise).toEqual([1, 2, undefined, 4, 5]);
  expect(most).toBe(2);
});

test("after a cancel no other task starts", async () => {
  const started: number[] = [];
  const task = (index: number) => () => Promise.resolve(started.push(index));
  const pool = promisePool({ promises: [0, 1, 2, 3].map(task), limit: 1 });
  pool.cancel();
  await expect(pool.promise).rejects.toThrow("Operation cancelled");
  expect(started).toEqual([0]);
  await expect(promisePool({ promises: [], limit: 1 }).promise).rejects.toThrow(
    "promises is empty",
  );
});
