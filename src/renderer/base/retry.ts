import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** Runs the task, and after a failure up to `times` times more, `delay` milliseconds apart. */
export async function retry<Result>(
  task: () => Promise<Result>,
  times = 1,
  delay = 1000,
): Promise<Result> {
  for (let left = times; ; left--) {
    try {
      return await task();
    } catch (error) {
      if (left <= 0) throw error;
      rendererLogger.info("开始重连，剩余次数：", left - 1);
      await new Promise((done) => setTimeout(done, delay));
    }
  }
}
