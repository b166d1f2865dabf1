import { MachineChannel } from "#common/mainChannels.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** Megabytes; with so little a live session would not last. */
const TOO_LITTLE = 500;
const INTERVAL = 1000;

/** Tells once when the machine's memory runs out. Returns what ends the watch. */
export function watchMemory(onShortage: () => void): () => void {
  let timer = setTimeout(look, INTERVAL);
  let isOver = false;

  async function look(): Promise<void> {
    const { free, swapFree } = await askMain(MachineChannel.MEMORY);
    if (isOver) return;
    const [freeMegabytes, swapMegabytes] = [free / 1024, swapFree / 1024];
    if (freeMegabytes > TOO_LITTLE && swapMegabytes > TOO_LITTLE) {
      timer = setTimeout(look, INTERVAL);
      return;
    }
    rendererLogger.info(`[Login]Perf_Memory_Free_${freeMegabytes}_SwapFree_${swapMegabytes}`);
    onShortage();
  }

  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
