import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/**
 * Runs the task, and after a failure up to `times` times more, `delay` milliseconds apart; not after one that
 * is an answer.
 */
export async function retry<Result>(
  task: () => Promise<Result>,
  times = 1,
  { delay = 1000, isAnswer = (_error: unknown): boolean => false } = {},
): Promise<Result> {
  for (let left = times; ; left--) {
    try {
      return await task();
    } catch (error) {
      if (left <= 0 || isAnswer(error)) throw error;
      rendererLogger.info("开始重连，剩余次数：", left - 1);
      await new Promise((done) => setTimeout(done, delay));
    }
  }
}
