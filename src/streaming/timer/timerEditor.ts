import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { RenderMode } from "#common/stream.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { Display } from "#streaming/sdk/models/display.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { afterTimerChange, editorConfigOf } from "#streaming/state/timerSettings.ts";
import { changeSettings, settingsOf } from "#streaming/timer/timerGroups.ts";
import { sourceEdit, type TimerChange } from "#windows/sourceEdit.ts";

/** Where the editor leaves room for the scene. */
const PLACE = { x: 353, y: 16, width: 182, height: 394 };

const currentEngine = () => rootStore().streaming.streamSdk;

/** Serves the editor of timer sources. */
export const timerAnswers = answersTo(sourceEdit, {
  says: {
    [WindowEvent.CREATE_TIMERSOURCE_DISPLAY]: ({ sourceId }) =>
      showScene(currentEngine(), sourceId),
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]({ mapId }) {
      if (mapId) hideScene(currentEngine(), mapId);
    },
    [WindowEvent.GET_TIMERGROUP_CONFIG]({ sourceId }, editor) {
      const settings = editorConfigOf(settingsOf(currentEngine()?.getSourceById(sourceId, true)));
      editor.tell(WindowEvent.GET_TIMERGROUP_CONFIG, { sourceId, settings });
    },
    [WindowEvent.UPDATE_TIMERGROUP_CONFIG]: ({ sourceId, changed }) =>
      change(currentEngine(), sourceId, changed),
  },
});

function change(streamSdk: StreamSdk | undefined, sourceId: string, changed: TimerChange): void {
  const source = streamSdk?.getSourceById(sourceId, true);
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
function showScene(streamSdk: StreamSdk | undefined, sourceId: string): void {
  const scene = streamSdk?.getCurrentScene();
  if (!scene) return;
  const handle = shell.callSync(IpcChannel.GET_WINDOW_HANDLE, {
    type: WindowType.SOURCE_EDIT,
    mapData: { id: sourceId },
  });
  scene.displayProjectionMap.get(sourceId)?.destroy(); // the editor's page has been loaded again
  const display = new Display(handle, RenderMode.SCENE_PROJECTION, devicePixelRatio, PLACE, scene);
  display.setBackgroundColor(28, 28, 30);
  scene.displayProjectionMap.set(sourceId, display);
}

function hideScene(streamSdk: StreamSdk | undefined, sourceId: string): void {
  for (const { displayProjectionMap: displays } of streamSdk?.scenes ?? []) {
    displays.get(sourceId)?.destroy();
    displays.delete(sourceId);
  }
}
