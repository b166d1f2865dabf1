import { DialogResult } from "#common/dialogResult.ts";
import { WindowType } from "#common/windowType.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { checkValidCamera } from "#streaming/direction/cameras/cameraChecks.tsx";
import { leaveEdited } from "#streaming/direction/editors/emptySources.ts";
import {
  isSceneProjected,
  isSourceProjected,
  openSceneProjection,
} from "#streaming/direction/projections.ts";
import { askName } from "#streaming/direction/scenes/askName.tsx";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { nextSceneName } from "#streaming/sdk/sceneNames.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { streamWords } from "#streaming/state/streamWords.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

/** What the host does with whole scenes. */

export const mayEditScenes = (): boolean => violationStore.allows(ControlledPermission.SCENE_EDIT);

/** Viewers have it, and every change of it at once; or will, as soon as the stream runs. */
export const isOnAir = (scene: Scene | null | undefined): boolean =>
  onAir.isWanted &&
  !rootStore().streaming.isInDirectorMode &&
  scene === startedEngine().getCurrentScene();

/** An unknown name changes nothing. */
export function changeScene(name: string): void {
  const scene = startedEngine().findSceneByName(name);
  if (scene) showScene(() => startedEngine().setCurrentScene(scene));
}

export async function addSceneWithAutoName(): Promise<void> {
  if (isOnAir(startedEngine().getCurrentScene()) && !(await mayShowEmptyScene())) return;
  showScene(() =>
    startedEngine().addSceneByName(nextSceneName(startedEngine().scenes.map(({ name }) => name))),
  );
}

/** In the normal mode viewers see the new scene at once, and there is nothing in it yet. */
async function mayShowEmptyScene(): Promise<boolean> {
  const answer = await confirm({
    title: "是否确认添加场景",
    titleIcon: DialogTitleIcon.INFO,
    content: `当前正在直播中，添加后${streamWords().viewers}将立即看到空白的新场景，是否继续添加`,
    height: -1,
    okText: "确认",
    showCancel: true,
    cancelText: "取消",
    showFooterRight: true,
    danger: true,
  });
  return answer === DialogResult.confirm;
}

export function copyScene(scene: Scene): void {
  const { audioSourceStore } = rootStore();
  rendererLogger.info("View_FuncUse_CopyScene");
  showScene(() => startedEngine().copyScene(scene, audioSourceStore));
}

/** Changes which scene is the current one. What was selected stays behind, without its editor. */
export function showScene(change: () => void): void {
  const { streaming } = rootStore();
  closeWindow({ type: WindowType.SOURCE_EDIT });
  leaveEdited();
  streaming.resetSelected();
  change();
  checkValidCamera(false);
}

export async function renameScene(scene: Scene): Promise<void> {
  rendererLogger.info("View_FuncUse_RenameScene");
  const name = await askName({
    title: "场景命名",
    id: "rename-scene-modal-input",
    placeholder: "请输入场景名称，最多10个字",
    name: scene.name,
    emptyText: "请填写场景名称",
    isTaken: (wish) => startedEngine().findSceneByName(wish) !== undefined,
  });
  if (!name) return;
  scene.rename(name);
}

export function projectScene(scene: Scene): void {
  rendererLogger.info("View_FuncUse_SceneProjection");
  openSceneProjection(scene);
}

/** What is in it cannot be had back, so the host is asked; an empty one goes at once when nobody sees it. */
export async function removeScene(scene: Scene): Promise<void> {
  const streamSdk = startedEngine();
  if (!mayRemove(scene)) return;
  const isShown = isOnAir(scene);
  if ((isShown || scene.sources.length > 0) && !(await confirmRemoval(scene, isShown))) return;
  if (startedEngine() !== streamSdk || !mayRemove(scene)) return; // much can happen meanwhile
  rendererLogger.info("[removeScene]", scene.name);
  const remove = () => streamSdk.removeSceneByName(scene.name);
  if (scene === streamSdk.getCurrentScene()) showScene(remove);
  else remove();
}

function mayRemove(scene: Scene): boolean {
  const { scenes } = startedEngine();
  const refusal =
    (!mayEditScenes() && "本场直播已被黑屏处理，暂不能修改场景") ||
    (scenes.length < 2 && "当前场景不支持删除，需要保留至少一个场景") ||
    (isSceneProjected(scene) && "场景正在投屏，请关闭投屏后再重试") ||
    (scene.getSourceListFlat(true).some(isSourceProjected) &&
      "场景中有元素正在投屏，请关闭投屏后再重试");
  if (refusal) toast.error(refusal);
  return !refusal && scenes.includes(scene);
}

async function confirmRemoval({ name }: Scene, isShown: boolean): Promise<boolean> {
  const answer = await confirm({
    title: `删除场景“${name}”`,
    content: isShown
      ? `当前正在直播中，删除“${name}”后${streamWords().viewers}将立即看到其他场景，场景内所有的元素都将被删除`
      : `删除“${name}”后场景内所有的元素都将被删除`,
    height: -1,
    showCancel: true,
    cancelText: "取消",
    danger: true,
  });
  return answer === DialogResult.confirm;
}

/** "清空", once the host has confirmed it. */
export function clearScene(scene: Scene): void {
  rendererLogger.info("View_FuncUse_ClearScene");
  recordAnalytics("/orvessalive-ZDV.tianjiayuansu.qingkongchangjing");
  scene.clearSources();
  closeWindow({ type: WindowType.SOURCE_EDIT });
}
