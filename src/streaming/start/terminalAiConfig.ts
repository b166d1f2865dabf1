import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { terminalAiConfigOf } from "#streaming/start/terminalAi.ts";
import type { AnchorInfo } from "#streaming/state/anchorInfo.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const DAY = 86_400_000;

/** Not within a day after it has been switched off for the machine's sake. Never fails. */
export async function initTerminalAIConfig(
  streaming: StreamingStore,
  host: AnchorInfo,
  cpu: string,
): Promise<void> {
  if (Date.now() - (localStore.get(StoreKey.CLOSE_TERMINAL_AI_TIME) ?? 0) <= DAY) return;
  try {
    const [remote, merging] = await Promise.all([
      liveConfigApi.fetchTerminalAiConfig(),
      liveConfigApi.queryStreamMergeWhitelist(),
    ]);
    const isMerged = isSameString(merging.unit, true);
    const config = terminalAiConfigOf(remote, { ...host, version: appInfo.version, cpu, isMerged });
    if (!config) return;
    streaming.linkmicDisabled = isSameString(remote["closeLinkmic"], true);
    streaming.terminalAIConfig = config;
  } catch (error) {
    rendererLogger.info("load terminal ai setting error:", error);
  }
}
