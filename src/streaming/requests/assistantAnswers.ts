import { GREEN_SCREEN_FILTER } from "#common/filters.ts";
import { isValueOf, type Fields, fieldsOf, isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { getCameraSnapshot } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { openCommoditySelectWindow } from "#streaming/direction/goods/commodityWindows.ts";
import { liveTools, openTool } from "#streaming/requests/liveToolbox.ts";
import { assistantOperations } from "#streaming/sdk/bridge/assistantOperations.ts";
import { answersTo, type Asker } from "#streaming/state/answers.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { assistant, MEANT_CAMERA, type OperationRequest } from "#windows/assistant.ts";

/** What the service's assistant asks of the workbench, within the bounds that are set for it. */
export const assistantAnswers = answersTo(assistant, {
  says: { CALL_NAPI_FUNCTION: ([request], asker) => callOperation(request, asker) },
  asks: {
    GET_LIVE_STATUS: () => ({ isStreaming: onAir.isSeen }),
    GET_CAMERA_SNAPSHOT: (wish) => getCameraSnapshot(wish),
    GREEN_EXIST() {
      const camera = meantCamera();
      const filter = camera?.filterOf(GREEN_SCREEN_FILTER);
      return isSameString(filter?.getPropertyAndSettingValueByName("is_open"), true);
    },
    GET_LIVE_TOOLS: () => liveTools(),
    OPEN_WINDOW(kind, target, options) {
      if (kind === "live-toolbox") return openTool(target);
      return kind === "browser-window" && openByType(target, fieldsOf(fieldsOf(options)["params"]));
    },
  },
  meanwhile: { GET_LIVE_TOOLS: "done", OPEN_WINDOW: "done", CALL_NAPI_FUNCTION: "kept" },
});

export const shownByAssistant = shownIn(assistant, {
  [MEANT_CAMERA]: () => ({ name: meantCamera()?.name ?? "" }),
});

const settingsResults = {
  AiCopilotGetSettings: "GET_SETTINGS_RESULT",
  AiCopilotSetSettings: "SET_SETTINGS_RESULT",
} as const;

function callOperation(request: OperationRequest, asker: Asker<typeof assistant>): void {
  const { functionName, params, requestId } = fieldsOf(request) as Partial<OperationRequest>;
  const name = assistantOperations.find((each) => each === functionName);
  const { bridge } = startedEngine();
  if (!name) {
    rendererLogger.warn("[streaming]the assistant may not have", functionName);
    return;
  }
  rendererLogger.info("[streaming] EVENT_CALL_NAPI_FUNCTION functionName", name);
  const given: readonly unknown[] = Array.isArray(params) ? params : [];
  const asked = requestId !== undefined && { requestId };
  if (name === "AiCopilotGetSettings" || name === "AiCopilotSetSettings") {
    const res = bridge[name](...settingsRequest(given));
    asker.tell(settingsResults[name], [{ ...asked, res }]);
  } else if (name === "CallLiveAction") {
    const tell = (text: string) => {
      const { result } = fieldsOf(safeJsonParse(text));
      asker.tell("CALL_BEFORE_LIVE_ACTION_RESULT", [{ ...asked, res: isSameString(result, true) }]);
    };
    bridge.CallLiveAction(asText(given[0]), tell, { autoRelease: true });
  } else Reflect.apply(bridge[name], bridge, given);
}

const asText = (value: unknown) =>
  typeof value === "object" ? JSON.stringify(value ?? {}) : textOf(value);

/** Scene and source by their uuids, the current ones unless others are named, and the settings as text. */
function settingsRequest([scene, source, settings]: readonly unknown[]) {
  return [
    textOf(scene) || (startedEngine().getCurrentScene()?.uuid ?? ""),
    textOf(source) || (meantCamera()?.uuid ?? ""),
    asText(settings),
  ] as const;
}

const special: Readonly<Record<string, (params: Fields) => void>> = {
  [WindowType.VOLCONTROL_DETAIL]: openMixer,
  [WindowType.ROOM_STATUS_DETAIL]: () => openRoomStatus(),
  "commodity-selector": (params) => openCommoditySelectWindow(rootStore().streaming, params),
};

function openByType(target: unknown, params: Fields): boolean {
  const type = textOf(target);
  if (Object.hasOwn(special, type)) special[type]?.(params);
  else if (isValueOf(WindowType, type)) openWindow({ type });
  else {
    rendererLogger.error("openWindow error: ", `Invalid window type: ${type}`);
    return false;
  }
  return true;
}
