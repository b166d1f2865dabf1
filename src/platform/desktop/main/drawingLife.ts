import { setTimeout as sleep } from "node:timers/promises";

import type { Window } from "#platform/desktop/main/window.ts";
import { watchLife } from "#platform/system/signOfLife.ts";

const DRAWN_WITHIN = 10_000;
const ANSWERS_WITHIN = 4000;

/** The next picture of a page that is seen; one that is hidden meanwhile draws none. It is asked for all evening. */
const DRAWN = `new Promise((resolve) => {
  const end = () => {
    document.removeEventListener("visibilitychange", end);
    resolve();
  };
  document.addEventListener("visibilitychange", end);
  if (document.hidden) end();
  else requestAnimationFrame(end);
})`;

/**
 * One process draws for all windows. When it hangs they stand still, while their pages go on and nobody
 * tells: a page that answers and is not drawn shows it. Returns what ends the watch.
 */
export function watchDrawing(seen: () => Window | undefined, onHang: () => void): () => void {
  let asked: Window | undefined;
  const run = (expression: string) =>
    asked?.page?.send("Runtime.evaluate", { expression, awaitPromise: true });
  const answers = (expression: string) =>
    Promise.race([run(expression), sleep(ANSWERS_WITHIN)]).catch(() => undefined);
  return watchLife({
    patience: DRAWN_WITHIN,
    async ask() {
      asked = seen();
      await run(DRAWN);
    },
    async onSilence() {
      // a page that was busy itself is drawn as soon as it answers
      if ((await answers("1")) && !(await answers(DRAWN))) onHang();
    },
  });
}
