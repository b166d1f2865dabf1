import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import type { Scene } from "#engine/models/scene.ts";
import { host } from "#platform/desktop/page/host.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { askName } from "#streaming/direction/askName.tsx";
import { checkValidCamera } from "#streaming/direction/cameraChecks.tsx";
import { nextSceneName } from "#streaming/direction/sceneNames.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

/** What the host does with whole scenes. */

export const mayEditScenes = (): boolean => violationStore.allows(ControlledPermission.SCENE_EDIT);

/** An unknown name changes nothing. */
export function changeScene(name: string): void {
  const engine = rootStore().streaming.streamSdk;
  const scene = engine?.findSceneByName(name);
  if (scene) showAnother(() => engine?.setCurrentScene(scene));
}

export function addSceneWithAutoName(): void {
  const engine = rootStore().streaming.streamSdk;
  if (engine)
    showAnother(() => engine.addSceneByName(nextSceneName(engine.scenes.map(({ name }) => name))));
}

export function copyScene(scene: Scene): void {
  const { streaming } = rootStore();
  rendererLogger.info("View_FuncUse_CopyScene");
  showAnother(() => streaming.streamSdk?.copyScene(scene, streaming));
}

/** Changes which scene is the current one. What was selected stays behind, without its editor. */
function showAnother(change: () => void): void {
  const { streaming } = rootStore();
  host.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.SOURCE_EDIT });
  streaming.resetSelected();
  change();
  checkValidCamera(false);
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
}

export function removeScene(scene: Scene): void {
  const { streaming } = rootStore();
  const engine = streaming.streamSdk;
  if (!engine || engine.scenes.length < 2) {
    toast.error("当前场景不支持删除，需要保留至少一个场景");
    return;
  }
  rendererLogger.info("[removeScene]", scene.name);
  const remove = () => engine.removeSceneByName(scene.name);
  if (scene === engine.getCurrentScene()) showAnother(remove);
  else {
    remove();
  }
}

/** "清空", once the host has confirmed it. */
export function clearScene(scene: Scene): void {
  rendererLogger.info("View_FuncUse_ClearScene");
  recordAnalytics("/orvessalive-ZDV.tianjiayuansu.qingkongchangjing");
  scene.clearSources();
  host.post(IpcChannel.CLOSE_WINDOW, { type: WindowType.SOURCE_EDIT });
}
