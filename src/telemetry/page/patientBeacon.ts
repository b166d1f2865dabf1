import { OfflineQueue } from "#telemetry/tracker/offlineQueue.ts";

/** Without a network a beacon is lost without a word, so it is sent when the network is back. */
const waiting = new OfflineQueue();

export function sendOrWait(address: string, body: string): void {
  if (navigator.onLine) navigator.sendBeacon(address, body);
  else waiting.add(JSON.stringify([address, body]));
}

addEventListener("online", () => {
  for (const parcel of waiting.takeAll()) sendOrWait(...(JSON.parse(parcel) as [string, string]));
});
