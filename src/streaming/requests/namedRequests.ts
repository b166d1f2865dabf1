import { GREEN_SCREEN_FILTER } from "#common/filters/filterTypes.ts";
import { StreamingStateUiMap, StreamingUiState } from "#common/stream/streamState.ts";
import { isValueOf } from "#common/text/enumTable.ts";
import { type Fields, fieldsOf } from "#common/text/fields.ts";
import { isSameString, textOf } from "#common/text/textForm.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { host } from "#platform/desktop/page/host.ts";
import type { Font } from "#platform/media/protocol.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { installFonts } from "#streaming/direction/answers/textSources.ts";
import { getCameraSnapshot } from "#streaming/direction/cameraDiagnostics.ts";
import { openCommoditySelectWindow } from "#streaming/direction/commodityWindows.ts";
import { liveTools, openTool } from "#streaming/requests/liveToolbox.ts";
import { sourceOf } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** What other windows ask the workbench and wait for. */
export const namedRequests: Readonly<Record<string, (...data: unknown[]) => unknown>> = {
  INSTALL_TEXT_FONT: (fonts) => installFonts(Array.isArray(fonts) ? (fonts as Font[]) : []),

  GET_LIVE_STATUS() {
    const status = rootStore().streaming.streamSdk?.streamingStatus;
    const isStreaming =
      status !== undefined && StreamingStateUiMap[status] === StreamingUiState.STARTED;
    return { isStreaming };
  },
  GET_CAMERA_SNAPSHOT: (wish) => getCameraSnapshot(wish),
  /** Whether the camera in front stands before a green screen. */
  GREEN_EXIST() {
    const camera = rootStore().streaming.getTopVisibleCamera();
    const filter = camera?.filters.find(({ type }) => type === GREEN_SCREEN_FILTER);
    return isSameString(filter?.getPropertyAndSettingValueByName("is_open"), true);
  },
  SWITCH_FILTER_SHARED_MEMORY(sourceId, filterId, enable) {
    const filter = sourceOf({ sourceId })?.filters.find(({ id }) => id === filterId);
    if (!filter) return undefined;
    const name = `SHAREDMEMORY##${filter.bridge.GetUUID()}`;
    const isOn = isSameString(enable, true);
    return { name, res: filter.bridge.SetFilterSharedMemoryEnable(3, isOn, name) };
  },
  GET_LIVE_TOOLS: () => liveTools(),
  OPEN_WINDOW(kind, target, options) {
    if (kind === "live-toolbox") return openTool(target);
    return kind === "browser-window" && openWindow(target, fieldsOf(fieldsOf(options)["params"]));
  },
};

const special: Readonly<Record<string, (params: Fields) => void>> = {
  [WindowType.VOLCONTROL_DETAIL]: openMixer,
  [WindowType.ROOM_STATUS_DETAIL]: () => openRoomStatus(),
  "commodity-selector": (params) => openCommoditySelectWindow(rootStore().streaming, params),
};

function openWindow(target: unknown, params: Fields): boolean {
  const type = textOf(target);
  if (Object.hasOwn(special, type)) special[type]?.(params);
  else if (isValueOf(WindowType, type)) host.post(IpcChannel.OPEN_WINDOW, { type });
  else {
    rendererLogger.error("openWindow error: ", `Invalid window type: ${type}`);
    return false;
  }
  return true;
}
