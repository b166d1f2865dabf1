import type { RuntimeAsset } from "#common/runtimeAssets.ts";
import { WindowType } from "#common/windowType.ts";
import { serviceWorkerAddress } from "#renderer/base/addresses.ts";
import { appEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const SWITCH = "enableCacheManagerSw";
const about = { et: TrackEventType.OTHER, name: "cache-manager" };

/** The worker that the service releases, to keep other assets for the next time. Returns what ends the work. */
export function serveCacheManager(): () => void {
  let controller: CacheManagerSWController | undefined;
  const initCacheManagerSW = (assets: readonly unknown[]) => {
    const asset = (assets as RuntimeAsset[]).find(({ id }) => id === "cache-manager-sw");
    if (!asset?.path || controller) return;
    controller = new CacheManagerSWController(serviceWorkerAddress(asset.path));
    if (featureSwitchStore.isOn(SWITCH)) controller.start();
    else controller.remove();
  };
  const ends = [
    appEventBus.on("RUNTIME_ASSETS_PREPARED", initCacheManagerSW),
    featureSwitchStore.onceDidChange(SWITCH, () => {
      if (!featureSwitchStore.isOn(SWITCH)) controller?.remove();
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

export class CacheManagerSWController {
  readonly #address: string;
  #worker: ServiceWorker | null = null;

  constructor(address: string) {
    this.#address = address;
  }

  start(): void {
    const { serviceWorker } = navigator;
    serviceWorker.addEventListener("message", ({ data }) => processRequest(data));
    serviceWorker
      .register(this.#address, { scope: "/" })
      .then(() => serviceWorker.ready)
      .then(({ active }) => {
        this.#worker = active;
        monitorHolder.monitor?.sendEvent("zdv_service_worker_active", about);
        this.#request("INIT", { role: WindowType.STREAMING });
      })
      .catch((error: unknown) => rendererLogger.error("[CacheManagerSWController]", error));
  }

  remove(): void {
    navigator.serviceWorker
      .getRegistration("/")
      .then(async (registration) => {
        if (!registration) return;
        monitorHolder.monitor?.sendEvent("zdv_service_worker_unregister", about);
        await registration.unregister();
      })
      .catch((error: unknown) => rendererLogger.error("[CacheManagerSWController]", error));
  }

  /** They are fetched anew at once. */
  clearResourceCache(urls: readonly string[]): void {
    this.#request("CLEAR_RUNTIME_ASSETS_CACHE", { urls, refresh: true });
  }

  #request(channel: string, content: object): void {
    this.#worker?.postMessage({ type: "send", channel, payload: [content] });
  }
}

/** What the worker has to tell the service goes through the page. */
function processRequest(message: unknown): void {
  const { type, channel, payload } = Object(message) as Record<string, unknown>;
  if (type !== "send" || channel !== "OQM_RECORD" || !Array.isArray(payload)) return;
  const [event, et, parameters = {}] = payload as [string, TrackEventType, object?];
  monitorHolder.monitor?.sendEvent(event, { ...parameters, et });
}
