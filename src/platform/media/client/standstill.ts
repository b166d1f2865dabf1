import { askEngine } from "#platform/media/broker/askEngine.ts";
import { client } from "#platform/media/client/pageClient.ts";
import type { Standstill } from "#platform/media/protocol.ts";

/**
 * Calls when nothing has left the machine for seconds because main stands still, and when that is over. The
 * engine tells it: main cannot. Returns what ends the listening.
 */
export function onStandstill(listener: (standstill: Standstill) => void): () => void {
  let engine = 0;
  let port: MessagePort | undefined;
  const follow = () => {
    const next = client.running().engine;
    if (next === engine) return;
    engine = next;
    port?.close();
    port = engine === 0 ? undefined : askEngine({ standstill: true });
    port?.addEventListener("message", ({ data }: MessageEvent<Standstill>) => listener(data));
    port?.start();
  };
  const end = client.onRunningChange(follow);
  follow();
  return () => {
    end();
    port?.close();
  };
}
