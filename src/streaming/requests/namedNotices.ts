import { StoreKey } from "#common/stores/storeKey.ts";
import { type Fields, fieldsOf } from "#common/text/fields.ts";
import { isSameString, textOf } from "#common/text/textForm.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { assistantOperations } from "#engine/bridge/assistantOperations.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type MessageOrigin, windowMessenger } from "#renderer/base/windowMessenger.ts";
import { greenScreenAiAdjust } from "#streaming/direction/greenAdjust.ts";
import { sourceOf } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

type Notice = (data: readonly unknown[], from: MessageOrigin) => unknown;

const messenger = windowMessenger(WindowType.STREAMING);
const engine = () => rootStore().streaming.streamSdk;

/** What other windows ask of the workbench without waiting. Some hear of it later. */
export const namedNotices: Readonly<Record<string, Notice>> = {
  CALL_NAPI_FUNCTION: ([request], from) => callOperation(fieldsOf(request), from),
  GREEN_AI_ADJUST: ([sourceId]) => void adjustGreenScreen(textOf(sourceId)),
};

const settingsResults = {
  AiCopilotGetSettings: "GET_SETTINGS_RESULT",
  AiCopilotSetSettings: "SET_SETTINGS_RESULT",
} as const;

/** The service's assistant works on the engine itself, within the bounds that are set for it. */
function callOperation(request: Fields, { webContentsId }: MessageOrigin): void {
  const { functionName, params, requestId } = request;
  const name = assistantOperations.find((each) => each === functionName);
  const bridge = engine()?.bridge;
  if (!bridge || !name) return;
  rendererLogger.info("[streaming] EVENT_CALL_NAPI_FUNCTION functionName", name);
  const given: readonly unknown[] = Array.isArray(params) ? params : [];
  const tell = (event: string, res: unknown) =>
    messenger.sendTo(event, { webContentsId, data: [{ requestId, res }] });
  if (name === "AiCopilotGetSettings" || name === "AiCopilotSetSettings")
    tell(settingsResults[name], bridge[name](...settingsRequest(given)));
  else Reflect.apply(bridge[name], bridge, given);
  // no action of a tip can be carried out yet
  if (name === "CallLiveAction") tell("CALL_BEFORE_LIVE_ACTION_RESULT", false);
}

/** Scene and source by their uuids, the current ones unless others are named, and the settings as text. */
function settingsRequest([scene, source, settings]: readonly unknown[]) {
  const text = typeof settings === "object" ? JSON.stringify(settings) : settings;
  return [
    scene || engine()?.getCurrentScene()?.uuid,
    source || rootStore().streaming.getTopVisibleCamera()?.uuid,
    text,
  ] as const;
}

/** For the camera that an editor shows; the assistant means the one in front. */
async function adjustGreenScreen(sourceId: string): Promise<void> {
  const camera = sourceId ? sourceOf({ sourceId }) : rootStore().streaming.getTopVisibleCamera();
  const id = camera?.id ?? sourceId;
  showLoading(id, true);
  const answer = await greenScreenAiAdjust(camera);
  showLoading(id, false);
  const asker = sourceId ? WindowType.SOURCE_EDIT : WindowType.AI_COPILOT;
  messenger.sendTo("GREEN_AI_ADJUST_CALLBACK", {
    data: [answer],
    windowParams: [asker, { sourceId }],
  });
}

/** Editors of these sources show that they wait. */
function showLoading(sourceId: string, isLoading: boolean): void {
  const key = StoreKey.GRENN_SCREEN_LOADING_SOURCE;
  const others = (localStore.get<readonly unknown[]>(key) ?? []).filter(
    (id) => !isSameString(id, sourceId),
  );
  localStore.set(key, isLoading ? [...others, sourceId] : others);
}
