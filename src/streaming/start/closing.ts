import { StoreKey } from "#common/storeKey.ts";
import { guardClosing } from "#platform/desktop/page/windowFrame.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { unsubscribeAll } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

let isClosing = false;

/** Once the window may close, what happens to the engine concerns nobody here any more. */
export const isPageClosing = () => isClosing;

/** Keeps the window open while the host is on the air or records; `end` runs before it closes. */
export function guardWorkbench(store: RootStore, end: () => void): void {
  guardClosing(() => {
    rendererLogger.info("[streaming]onbeforeunload start");
    if (isClosing) return true;
    const { streamSdk } = store.streaming;
    streamSdk?.saveCacheFile();
    // without an engine nothing is on the air, whatever was stored last
    const refusal = streamSdk && reasonToStay();
    if (refusal) {
      void confirm({ content: refusal, okText: "确定", height: -1, canOverride: true });
      return false;
    }
    isClosing = true;
    keepRenderDegrade();
    if (localStore.isOn(StoreKey.ENABLE_EXIT_SERVER)) streamSdk?.exitServer();
    streamSdk?.checkOpenclAbility();
    unsubscribeAll();
    end();
    rendererLogger.info("[streaming]onbeforeunload end");
    return true;
  });
}

/** How the preview could be drawn this time decides how the next start draws it. */
function keepRenderDegrade(): void {
  const isDegrade = localStore.get(StoreKey.CURRENT_NATIVE_RENDER_DEGRADE);
  if (isDegrade === undefined) return;
  localStore.set(StoreKey.NATIVE_RENDER_DEGRADE, isDegrade);
  monitorHolder.monitor?.sendEvent("NATIVE_RENDER_DEGRADE", { et: TrackEventType.EXP, isDegrade });
}
