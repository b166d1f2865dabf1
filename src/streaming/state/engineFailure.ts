import { when } from "mobx";

import type { EngineState } from "#platform/media/programme/running.ts";
import { START_FAILURE } from "#streaming/sdk/bridge/streamSdkBridge.ts";
import { running } from "#streaming/sdk/programme.ts";

/** What is wrong and what the host can do, while one engine after the other is lost. */
export const engineFailures: Readonly<Partial<Record<EngineState, string>>> = {
  "never worked": START_FAILURE,
  "works no more": "系统检测到应用崩溃，请重新启动",
};

const isDecided = () => running().engineState !== "awaited";

/** Whether there is anything to be sent. One that is starting, or is replaced just now, is waited for. */
export async function isEngineThere({ timeout }: { timeout: number }): Promise<boolean> {
  await when(isDecided, { timeout }).catch(() => {}); // too late
  return running().engineState === "works";
}
