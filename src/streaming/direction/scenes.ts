import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import type { Scene } from "#engine/models/scene.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { rootStore } from "#streaming/app/rootStore.tsx";
import { ControlledPermission, violationStore } from "#streaming/diagnostics/violationStore.ts";
import { askName } from "#streaming/direction/askName.tsx";
import { checkValidCamera } from "#streaming/direction/cameraChecks.tsx";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";
import { nextSceneName } from "#streaming/direction/sceneNames.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

/** What the host does with whole scenes. */

export const mayEditScenes = (): boolean => violationStore.allows(ControlledPermission.SCENE_EDIT);

/** An unknown name changes nothing. */
export function changeScene(name: string): void {
  const { streaming } = rootStore();
  const scene = streaming.streamSdk?.findSceneByName(name);
  if (!scene) return;
  host.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.SOURCE_EDIT });
  streaming.resetSelected();
  streaming.selectedSource = undefined;
  streaming.streamSdk?.setCurrentScene(scene);
  sendPureStreamScene();
  checkValidCamera(false);
  streaming.setVisibleSource();
}

export function addSceneWithAutoName(): Scene | undefined {
  const { streaming } = rootStore();
  const engine = streaming.streamSdk;
  const scene = engine?.addSceneByName(nextSceneName(engine.scenes.map(({ name }) => name)));
  streaming.setVisibleSource();
  return scene;
}

export function copyScene(scene: Scene): void {
  const { streaming } = rootStore();
  rendererLogger.info("View_FuncUse_CopyScene");
  streaming.streamSdk?.copyScene(scene, streaming);
  streaming.setVisibleSource();
}

export async function renameScene(scene: Scene): Promise<void> {
  rendererLogger.info("View_FuncUse_RenameScene");
  const { streaming } = rootStore();
  const name = await askName({
    title: "场景命名",
    id: "rename-scene-modal-input",
    placeholder: "请输入场景名称，最多10个字",
    name: scene.name,
    emptyText: "请填写场景名称",
    isTaken: (wish) => streaming.streamSdk?.findSceneByName(wish) !== undefined,
  });
  if (!name) return;
  scene.rename(name);
  streaming.forceUpdate();
}

export function removeScene(scene: Scene): void {
  const { streaming } = rootStore();
  const engine = streaming.streamSdk;
  if (!engine || engine.scenes.length < 2) {
    toast.error("当前场景不支持删除，需要保留至少一个场景");
    return;
  }
  rendererLogger.info("[removeScene]", scene.name);
  host.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.SOURCE_EDIT });
  const selected = streaming.selectedSource;
  if (selected && scene.findSourceById(selected.id)) streaming.selectedSource = undefined;
  engine.removeSceneByName(scene.name);
  streaming.setVisibleSource();
}

/** "清空", once the host has confirmed it. */
export function clearScene(scene: Scene): void {
  const { streaming } = rootStore();
  rendererLogger.info("View_FuncUse_ClearScene");
  recordAnalytics("/orvessalive-ZDV.tianjiayuansu.qingkongchangjing");
  streaming.selectedSource = undefined;
  scene.clearSources();
  host.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.SOURCE_EDIT });
  streaming.setVisibleSource();
  sendPureStreamScene();
}
