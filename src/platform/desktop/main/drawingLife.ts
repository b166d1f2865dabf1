import { setTimeout as sleep } from "node:timers/promises";

import type { Window } from "#platform/desktop/main/window.ts";
import { watchLife } from "#platform/system/signOfLife.ts";

const DRAWN_WITHIN = 10_000;
const ANSWERS_WITHIN = 2000;

/** The next picture of a page that is seen; one that is hidden meanwhile draws none. */
const DRAWN = `new Promise((resolve) => {
  if (document.hidden) resolve();
  document.addEventListener("visibilitychange", () => resolve(), { once: true });
  requestAnimationFrame(() => resolve());
})`;

/**
 * One process draws for all windows. When it hangs they stand still, while their pages go on and nobody
 * tells: a page that answers and is not drawn shows it. Returns what ends the watch.
 */
export function watchDrawing(seen: () => Window | undefined, onHang: () => void): () => void {
  let asked: Window | undefined;
  return watchLife({
    patience: DRAWN_WITHIN,
    async ask() {
      asked = seen();
      await asked?.page?.send("Runtime.evaluate", { expression: DRAWN, awaitPromise: true });
    },
    async onSilence() {
      const answer = asked?.page?.send("Runtime.evaluate", { expression: "1" });
      const answers = await Promise.race([answer, sleep(ANSWERS_WITHIN)]).catch(() => undefined);
      if (answers) onHang();
    },
  });
}
