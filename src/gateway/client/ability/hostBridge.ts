import { type AbilityResult, unsupported } from "#gateway/client/ability/statusCode.ts";
import { type Trace, traceBatch } from "#gateway/client/ability/traceBatch.ts";

/**
 * Calls from a page to the phone app that shows it: an ability, one of its APIs, and a record. No
 * page in a window of ours has such an app; a call is then answered once, with `unsupported`.
 */
export type Callback = (result?: AbilityResult) => void;
export type CallParameters = Readonly<Record<string, unknown>>;

interface Bridge {
  asyncCall(ability: string, api: string, params: object, callback?: Callback): void;
  syncCall(ability: string, api: string, params: object): AbilityResult;
}

interface ContainerGlobals {
  __plexability_bridge__?: Bridge;
  /** Answers calls in the container's place: whether it did, and with what. */
  __uniapi_hook__?: (
    ability: string,
    api: string,
    params: object,
    callback?: Callback,
  ) => [boolean, AbilityResult?];
  /** Has the script that makes the bridge. */
  __zephrin__?: { getCoreScript?: () => string };
}

const globals = globalThis as ContainerGlobals;
const { __uniapi_hook__: hook, __zephrin__: container } = globals;

/** It may come later than this script. */
function containerBridge(): Bridge | undefined {
  const { __plexability_bridge__: bridge } = globals;
  return bridge;
}

export const hasBridge = () => containerBridge() !== undefined;

if (!hasBridge() && container?.getCoreScript) {
  try {
    const script = document.createElement("script");
    script.textContent = container.getCoreScript();
    document.head.append(script);
    script.remove();
  } catch (error) {
    console.error("The system browser initialization bridge is abnormal.", error);
  }
}

const standIn: Bridge = {
  asyncCall(ability, api, params, callback) {
    console.warn("asyncCall: Plex is not supported on the runtime.", ability, api, params);
    callback?.(unsupported);
  },
  syncCall(ability, api, params) {
    console.warn("syncCall: Plex is not supported on the runtime.", ability, api, params);
    return unsupported;
  },
};

export function asyncCall(
  ability: string,
  api: string,
  params: CallParameters = {},
  callback?: Callback,
): void {
  const { sent, end } = trace(params);
  const answered: Callback = (result) => {
    end();
    callback?.(result);
  };
  const [handled, result] = hook?.(ability, api, sent, answered) ?? [false];
  if (handled) setTimeout(answered, 0, result ?? unsupported);
  else (containerBridge() ?? standIn).asyncCall(ability, api, sent, answered);
}

export function syncCall(ability: string, api: string, params: CallParameters = {}): AbilityResult {
  const { sent, end } = trace(params);
  const [handled, result = unsupported] = hook?.(ability, api, sent) ?? [false];
  const answer = handled ? result : (containerBridge() ?? standIn).syncCall(ability, api, sent);
  end();
  return answer;
}

function trace(params: CallParameters) {
  const times: Trace = { startTime: "", endTime: "", traceID: String(Date.now()) };
  const context = { ...(params["__plex_context__"] as object | undefined) };
  const sent = {
    ...params,
    __plex_context__: { ...context, trace: { traceID: times.traceID } },
  };
  times.startTime = String(Date.now());
  return {
    sent,
    end: () => {
      times.endTime = String(Date.now());
      traceBatch.push(times);
      traceBatch.flush(sendBatch);
    },
  };
}

let batches: boolean | undefined;

/** Asked once, as soon as there is somebody to ask. */
function takesBatches(): boolean {
  const bridge = containerBridge();
  if (batches === undefined && bridge) {
    const { statusCode, type } = bridge.syncCall("ability", "available", {
      ability: "ability",
      api: "batchFinishTrace",
    });
    batches = statusCode === 0 && type === "YES";
  }
  return batches ?? false;
}

/** A container that takes none loses nothing it wanted. */
function sendBatch(traceList: readonly Trace[]): void {
  if (takesBatches()) containerBridge()?.asyncCall("ability", "batchFinishTrace", { traceList });
}
