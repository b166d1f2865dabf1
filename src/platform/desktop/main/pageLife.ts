import { processIdOf } from "#platform/desktop/main/processId.ts";
import type { Window } from "#platform/desktop/main/window.ts";
import { watchLife } from "#platform/system/signOfLife.ts";

/** A page has most to do right after it was loaded. */
const LEARN_AFTER = 3000;

/**
 * Ends the process of a page that hangs: its window would stay dead for ever, its cross too. The way
 * back is that of a page that has crashed.
 */
export function watchPage(window: Window): void {
  let isLoaded = false;
  /** Learned while the page is well: one that hangs does not tell. */
  let pid: number | undefined;
  let learning: NodeJS.Timeout | undefined;
  const forget = () => {
    isLoaded = false;
    pid = undefined;
    clearTimeout(learning);
  };
  window.on("started-loading", forget);
  window.on("crashed", forget);
  window.on("loaded", () => {
    isLoaded = true;
    clearTimeout(learning);
    learning = setTimeout(() => {
      const { page } = window;
      if (!page) return;
      void processIdOf(page).then((found) => {
        if (page === window.page && isLoaded) pid = found;
      });
    }, LEARN_AFTER);
  });
  /** A page that waits for main's answer cannot give one. */
  const isAnswering = () => isLoaded && window.line?.isWaiting !== true;
  const endWatch = watchLife({
    ask: async () => {
      if (isAnswering()) await window.page?.send("Runtime.evaluate", { expression: "0" });
    },
    onSilence() {
      if (!isAnswering()) return;
      window.emit("unresponsive");
      if (pid === undefined) window.page?.tell("Page.crash");
      else process.kill(pid, "SIGKILL");
    },
  });
  window.once("closed", () => {
    forget();
    endWatch();
  });
}
