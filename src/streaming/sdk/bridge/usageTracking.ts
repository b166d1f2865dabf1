import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

const DEVICE_KEY = "yqdid";

/** Usage events of the workbench. They go into the page's log; nobody else collects them. */
export class UsageTracking {
  #isReady = false;

  start(userId: string): void {
    this.#isReady = true;
    rendererLogger.info("[NodeYQSDK]InitYQSdk succ", userId);
  }

  stop(): void {
    this.#isReady = false;
  }

  /** Stays the same on one machine. */
  get device(): { yqdid?: string } {
    if (!this.#isReady) return {};
    const known = localStore.get<string>(DEVICE_KEY);
    if (known) return { yqdid: known };
    const yqdid: string = crypto.randomUUID();
    localStore.set(DEVICE_KEY, yqdid);
    return { yqdid };
  }

  send(kind: string, event: string): void {
    if (this.#isReady) rendererLogger.info(`[usage]${kind}`, event);
  }
}
