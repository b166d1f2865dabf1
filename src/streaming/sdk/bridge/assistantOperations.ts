import type { StreamSdkBridge } from "#streaming/sdk/bridge/streamSdkBridge.ts";

/**
 * What the service's assistant may have the engine do. It is a page module from outside, and the bridge
 * also writes files and ends streams: whatever is not named here stays closed to it.
 */
export const assistantOperations = [
  "AiCopilotGetSettings",
  "AiCopilotSetSettings",
  "CallLiveAction",
  "StartBeforeLiveDetect",
  "StopBeforeLiveDetect",
] as const satisfies readonly (keyof StreamSdkBridge)[];
