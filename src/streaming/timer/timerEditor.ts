import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { RenderMode } from "#common/stream.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { idOf } from "#renderer/base/otherWindows.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { Display } from "#streaming/sdk/models/display.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { afterTimerChange, editorConfigOf } from "#streaming/state/timerSettings.ts";
import { settingsOf } from "#streaming/timer/timerGroups.ts";
import { sourceEdit, type TimerChange } from "#windows/sourceEdit.ts";

/** Where the editor leaves room for the scene: below its head, at the right. */
const ROOM = { x: 373, y: 48, width: 207, height: 368 };

/** Serves the editor of timer sources. */
export const timerAnswers = answersTo(sourceEdit, {
  says: {
    [WindowEvent.CREATE_TIMERSOURCE_DISPLAY]: ({ sourceId }) => showScene(sourceId),
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]({ mapId }) {
      if (mapId) hideScene(mapId);
    },
    [WindowEvent.GET_TIMERGROUP_CONFIG]({ sourceId }, editor) {
      const settings = editorConfigOf(settingsOf(startedEngine().getSourceById(sourceId, true)));
      editor.tell(WindowEvent.GET_TIMERGROUP_CONFIG, { sourceId, settings });
    },
    [WindowEvent.UPDATE_TIMERGROUP_CONFIG]: ({ sourceId, changed }) => change(sourceId, changed),
  },
  meanwhile: {
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: "kept",
    [WindowEvent.CREATE_TIMERSOURCE_DISPLAY]: "kept",
    [WindowEvent.GET_TIMERGROUP_CONFIG]: "kept",
  },
});

function change(sourceId: string, changed: TimerChange): void {
  const source = startedEngine().getSourceById(sourceId, true);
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
  source.change(settings);
}

/** The current scene beside the editor's form. */
function showScene(sourceId: string): void {
  const scene = startedEngine().getCurrentScene();
  if (!scene) return;
  const handle = idOf(sourceEdit, { sourceId });
  scene.displayProjectionMap.get(sourceId)?.destroy(); // the editor's page has been loaded again
  const { base_width, base_height } = startedEngine().getStreamSettings();
  const shape = Number(base_height) / Number(base_width) || ROOM.height / ROOM.width;
  const place = { ...ROOM, height: Math.min(ROOM.height, Math.round(ROOM.width * shape)) };
  const display = new Display(handle, RenderMode.SCENE_PROJECTION, devicePixelRatio, place, scene);
  display.setBackgroundColor(28, 28, 30);
  scene.displayProjectionMap.set(sourceId, display);
}

function hideScene(sourceId: string): void {
  const { scenes } = startedEngine();
  // an earlier page has drawn it: this one takes it over, and away
  if (!scenes.some(({ displayProjectionMap: displays }) => displays.has(sourceId)))
    showScene(sourceId);
  for (const { displayProjectionMap: displays } of scenes) {
    displays.get(sourceId)?.destroy();
    displays.delete(sourceId);
  }
}
