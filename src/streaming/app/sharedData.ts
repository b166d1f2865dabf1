import { WindowType } from "#common/windowType.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { type QvDocument, queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";
import type { StreamingStore } from "#streaming/state/streamingStore.ts";

const IDLE_LIMIT = 2000;

/** Values that other windows ask this one for by name, as "SHARE_DATA". Returns what ends it. */
export function offerSharedData(streaming: StreamingStore): () => void {
  /** Texts of the service for the windows' own hints. */
  let generalPrompt: QvDocument = {};
  const request = requestIdleCallback(
    () =>
      void queryQvConfigByKey("GENERAL_PROMPT").then((found) => {
        generalPrompt = found ?? generalPrompt;
      }),
    { timeout: IDLE_LIMIT },
  );
  const values = new Map<unknown, () => unknown>([
    ["generalPrompt", () => generalPrompt],
    ["liveId", () => streaming.currentLiveDetail?.id ?? ""],
  ]);
  const end = windowMessenger(WindowType.STREAMING).handle("SHARE_DATA", (_event, [name]) =>
    values.get(name)?.(),
  );
  return () => {
    cancelIdleCallback(request);
    end();
  };
}
