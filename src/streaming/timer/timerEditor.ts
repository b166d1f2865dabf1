import { RenderMode } from "#common/stream/renderMode.ts";
import { IpcChannel, WindowEvent } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { Display } from "#engine/models/display.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { host } from "#platform/desktop/page/host.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  afterTimerChange,
  type TimerChange,
  timerConfigOf,
} from "#streaming/state/timerSettings.ts";
import { changeSettings, settingsOf } from "#streaming/timer/timerGroups.ts";

/** A message of the window in which a timer source is edited. */
interface EditorMessage {
  event?: string;
  /** A closed picture is known by its source's id in a list of the scene's pictures. */
  payload?: { sourceId?: string; mapId?: string; changed?: TimerChange | { key: "btn-clk" } };
  fromId?: number;
  targetId?: number;
}

/** Where the editor leaves room for the scene. */
const PLACE = { x: 353, y: 16, width: 182, height: 394 };

/** Serves the editor of timer sources. Returns what ends it. */
export function serveTimerEditor(engine: () => StreamSdk | undefined): () => void {
  const answers: Record<string, (sourceId: string, message: EditorMessage) => void> = {
    [WindowEvent.CREATE_TIMERSOURCE_DISPLAY]: (sourceId) => showScene(engine(), sourceId),
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: (sourceId) => hideScene(engine(), sourceId),
    [WindowEvent.GET_TIMERGROUP_CONFIG](sourceId, { fromId, targetId }) {
      const settings = timerConfigOf(settingsOf(engine()?.getSourceById(sourceId, true)));
      host.post(IpcChannel.SEND_TO_WINDOW_BY_ID, {
        targetId: fromId,
        fromId: targetId,
        event: WindowEvent.GET_TIMERGROUP_CONFIG,
        payload: { sourceId, settings },
      });
    },
    [WindowEvent.UPDATE_TIMERGROUP_CONFIG](sourceId, { payload }) {
      if (payload?.changed) change(engine(), sourceId, payload.changed);
    },
  };
  return host.on(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, (received) => {
    const message = (received ?? {}) as EditorMessage;
    const { event = "", payload } = message;
    const sourceId = payload?.sourceId ?? payload?.mapId;
    if (!Object.hasOwn(answers, event) || sourceId === undefined) return;
    rendererLogger.info("[TimerGroup]", event, JSON.stringify(payload));
    answers[event]?.(sourceId, message);
  });
}

function change(
  engine: StreamSdk | undefined,
  sourceId: string,
  changed: TimerChange | { key: "btn-clk" },
): void {
  const source = engine?.getSourceById(sourceId, true);
  if (!source) {
    toast.error("倒计时元素异常，请删除后重新创建");
    return;
  }
  if (changed.key === "btn-clk") {
    StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_START", sourceId);
    return;
  }
  const { settings, endsTimer } = afterTimerChange(settingsOf(source), changed, Date.now());
  if (endsTimer) StreamingEventBus.emit("EVENT_STREAMING_TIMER_GROUP_CLEAR", sourceId);
  changeSettings(source, settings);
}

/** The current scene beside the editor's form. */
function showScene(engine: StreamSdk | undefined, sourceId: string): void {
  const scene = engine?.getCurrentScene();
  if (!scene) return;
  const handle = host.callSync(IpcChannel.GET_WINDOW_HANDLE, {
    type: WindowType.SOURCE_EDIT,
    mapData: { id: sourceId },
  });
  scene.displayProjectionMap.get(sourceId)?.destroy(); // the editor's page has been loaded again
  const display = new Display(handle, RenderMode.SCENE_PROJECTION, devicePixelRatio, PLACE, scene);
  display.setBackgroundColor(28, 28, 30);
  scene.displayProjectionMap.set(sourceId, display);
}

function hideScene(engine: StreamSdk | undefined, sourceId: string): void {
  for (const { displayProjectionMap: displays } of engine?.scenes ?? []) {
    displays.get(sourceId)?.destroy();
    displays.delete(sourceId);
  }
}
