import type { GlobalStreamSetting } from "#common/stream/defaultGlobalSetting.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Takes over what the live settings window changes. Returns what ends it. */
export function followStreamSettings(): () => void {
  return host.on(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, (message) => {
    const { event, payload } = (message ?? {}) as { event?: string; payload?: object };
    if (!payload) return;
    const { streaming } = rootStore();
    if (event === IpcChannel.EVENT_UPDATE_NATIVE_STREAM_SETTING)
      streaming.streamSdk?.setStreamSettings(payload);
    if (event !== IpcChannel.EVENT_CACHE_STREAM_SETTING) return;
    const changes = payload as Partial<GlobalStreamSetting>;
    if (changes.isSetSyncAudioVideo) streaming.streamSdk?.bridge.SyncAudioVideo();
    streaming.updateGlobalSetting(changes);
  });
}
