import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/**
 * The page's own model of what the engine does, for whoever can be reached only once that has started: what the
 * room shows and the host does there, what other windows say, what the service says of a live. Who may come
 * earlier reads `streaming.streamSdk`.
 */
export function startedEngine(): StreamSdk {
  const { streamSdk } = rootStore().streaming;
  if (!streamSdk) throw new Error("The engine has not started yet.");
  return streamSdk;
}
