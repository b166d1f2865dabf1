import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { liveCopilotStore, localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { ModuleClient } from "#renderer/remote/moduleClient.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  assistant,
  MEANT_CAMERA,
  type OperationRequest,
  type OperationResult,
} from "#windows/assistant.ts";

/** Carries what the service's assistant wishes to the workbench, and what comes of it back. */

export const workbench = workbenchOf(assistant);
const chatBefore = liveCopilotStore.get("chatCache");

export const liveId = (): string => textOf(localStore.get(StoreKey.CURRENT_LIVE_ID));

/** What the engine was asked for, by the request's id. */
const waiting = new Map<string, (result: unknown) => void>();
const PATIENCE = 5000;
/** To make a smaller film takes its time. */
const LONG_PATIENCE = 600_000;

function callOperation({ functionName, params = [] }: OperationRequest): Promise<unknown> {
  const requestId = crypto.randomUUID();
  workbench.say("CALL_NAPI_FUNCTION", [{ requestId, functionName, params }]);
  return new Promise((resolve, reject) => {
    waiting.set(requestId, resolve);
    // what it may not have is never answered
    const patience = functionName === "CallLiveAction" ? LONG_PATIENCE : PATIENCE;
    setTimeout(() => {
      if (waiting.delete(requestId)) reject(new Error(`${functionName} was not answered`));
    }, patience);
  });
}

const takeResult = ([{ requestId = "", res }]: readonly [OperationResult]) => {
  waiting.get(requestId)?.(res);
  waiting.delete(requestId);
};

/** Without waiting for what comes of it. */
export function tellOperation({ functionName, params = [] }: OperationRequest): void {
  if (functionName === "StartBeforeLiveDetect")
    workbench.say("RUN_BEFORE_LIVE_DETECT", params as never);
  else workbench.say("CALL_NAPI_FUNCTION", [{ functionName, params }]);
}

export const assistantModule = new ModuleClient({
  answers: {
    "get-live-tools": () => workbench.ask("GET_LIVE_TOOLS").catch(() => []),
    "open-window": (kind, target, options) =>
      workbench.ask("OPEN_WINDOW", kind, target, options as object).catch(() => false),
    "get-live-state": () => workbench.ask("GET_LIVE_STATUS"),
    "get-snapshot": async (wish) => ({
      url: (await workbench.ask("GET_CAMERA_SNAPSHOT", wish).catch(() => "")) ?? "",
    }),
    "client-auto-optimize": (tip) => workbench.ask("BEFORE_LIVE_DETECT_OPTIMIZE", tip as never),
    "call-napi-function": (request) => callOperation(request as OperationRequest),
    "get-cached-chat-history": () => chatBefore,
  },
  hears: {
    "call-napi-function": (request) => tellOperation(request as OperationRequest),
    "green-ai-adjust": () => workbench.say("GREEN_AI_ADJUST", []),
    "green-ai-adjust-revoke"(change) {
      const { settings, sourceId } = change as { settings: object; sourceId: string };
      const data = settings as Readonly<Record<string, unknown>>;
      workbench.say(IpcChannel.EVENT_GREEN_SETTING, { signal: "setAll", data, sourceId });
    },
    "send-yq-log": (name, fields) =>
      sendUsage(textOf(name), { from: "ai-copilot", ...(fields as object) }),
    "ovra/pendant": (wish) => openPendant(wish as PendantWish),
  },
});

interface PendantWish {
  readonly targetModuleName?: string;
  readonly actionType?: string;
  /** A record, or its JSON text. */
  readonly actionData?: string | { readonly targetUrl?: string };
}

/** The assistant wants to show another of the service's modules: the host chooses goods. */
function openPendant({ targetModuleName, actionType, actionData = {} }: PendantWish): void {
  if (targetModuleName !== "ovra-commodity-list" || actionType !== "openCommoditySelector") {
    toast.warning("暂不支持此功能", { seconds: 5 });
    return;
  }
  if (!liveId()) {
    toast.warning("请先选择场次");
    return;
  }
  const { targetUrl = "" } = (
    typeof actionData === "string" ? JSON.parse(actionData) : actionData
  ) as { targetUrl?: string };
  const params = Object.fromEntries(new URL(targetUrl, location.href).searchParams);
  workbench
    .ask("OPEN_WINDOW", "browser-window", "commodity-selector", { params })
    .catch((error: unknown) => rendererLogger.error("[ai-copilot]commodity-selector", error));
}

/** Returns what ends it. */
export const followWorkbench = (nameCamera: (name: string) => void): (() => void) =>
  workbench.on({
    [MEANT_CAMERA]: ({ name }) => nameCamera(name),
    CALL_BEFORE_LIVE_ACTION_RESULT: takeResult,
    GET_SETTINGS_RESULT: takeResult,
    SET_SETTINGS_RESULT: takeResult,
    GREEN_AI_ADJUST_CALLBACK: ([result]) => assistantModule.tell("green-ai-adjust-result", result),
    EXCEPTION_OCCUR: ([exception]) => assistantModule.tell("exception-occur", exception),
    [WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT]: ({ data }) =>
      assistantModule.tell("before-live-detect-result", data),
  });
