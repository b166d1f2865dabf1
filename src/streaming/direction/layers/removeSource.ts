import { DialogResult } from "#common/dialogResult.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { isSourceProjected } from "#streaming/direction/projections.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { streamWords } from "#streaming/state/streamWords.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

/** Taking sources out of scenes. On air something always stays in the picture. */

export function tryRemoveSource(source: Source): void {
  if (!mayRemove(source)) return;
  const scene = startedEngine().getCurrentScene();
  const others = scene?.getSourceListFlat().filter((each) => each !== source && isShown(each));
  if (others?.length === 0 && isOnlySceneOnAir()) {
    askToKeepOne();
    return;
  }
  if (!isLastOfHost([source])) remove(source);
  else
    void mayLoseHost(source.name).then((may) => {
      if (may && scene?.findSourceById(source.id)) remove(source);
    });
}

function remove(source: Source): void {
  removeSourceFromScene(source);
  forget(source);
}

const showsHost = ({ type, visible }: Source) => visible && isSource(type, "host");

/** Viewers see the host by nothing else. */
function isLastOfHost(sources: readonly Source[]): boolean {
  const all = startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];
  return (
    onAir.isWanted &&
    !rootStore().streaming.isInDirectorMode &&
    sources.some(showsHost) &&
    !all.some((each) => showsHost(each) && !sources.includes(each))
  );
}

async function mayLoseHost(name: string): Promise<boolean> {
  const answer = await confirm({
    title: `删除“${name}”`,
    content: `当前正在直播中，删除“${name}”后${streamWords().viewers}将立即看不到您，且无法恢复`,
    height: -1,
    showCancel: true,
    cancelText: "取消",
    danger: true,
  });
  return answer === DialogResult.confirm;
}

/**
 * What is locked he wants to keep, also a card of goods; the program takes its own away all the same. And he would lose
 * a picture that he shows on another screen.
 */
function mayRemove(source: Source): boolean {
  const refusal =
    (source.locked && "元素已锁定，请解锁后再重试") ||
    (isSourceProjected(source) && "元素正在投屏，请关闭投屏后再重试");
  if (refusal) toast.error(refusal, { key: refusal }); // one for a whole selection
  return !refusal;
}

function isOnlySceneOnAir(): boolean {
  return startedEngine().scenes.length === 1 && onAir.isWanted;
}

function askToKeepOne(): void {
  void confirm({
    content: "当前正在直播中",
    subContent: "请至少保留一个元素",
    okText: "好的",
    height: -1,
    canOverride: true, // one for a whole selection
  });
}

/** Without a question, from whichever scene holds it. */
export function removeSourceFromScene(source: Source): void {
  startedEngine().removeSource(source);
}

/** A group shows nothing itself. */
const isShown = ({ name, type }: Source) =>
  type !== SourceType.GROUP && !name.includes(INVISIBLE_SOURCE_MARK);

export async function deleteGroupSource(group: Source): Promise<void> {
  const mayGo = () => [...group.childSource, group].every(mayRemove);
  if (!mayGo()) return;
  if (isLastOfHost(group.childSource)) {
    if (!(await mayLoseHost(group.name))) return;
  } else if (!localStore.isOn(StoreKey.GROUP_DELETE_TIPS)) {
    const answer = await confirm({
      title: `删除素材组“${group.name}”`,
      content: `删除“${group.name}”后当前分组内所有的元素都将被删除`,
      height: -1,
      checkboxText: "不再提示",
      checkboxStorageKey: StoreKey.GROUP_DELETE_TIPS,
      showCancel: true,
      cancelText: "取消",
      danger: true,
    });
    if (answer !== DialogResult.confirm) {
      localStore.set(StoreKey.GROUP_DELETE_TIPS, false); // the box was ticked for nothing
      return;
    }
  }
  const scene = startedEngine().getCurrentScene();
  const members = [...group.childSource];
  const staying = scene?.getSourceListFlat().filter((each) => !members.includes(each)) ?? [];
  if (members.some(isShown) && !staying.some(isShown) && isOnlySceneOnAir()) {
    askToKeepOne();
    return;
  }
  if (!mayGo()) return; // much can happen meanwhile
  for (const gone of [...members, group]) forget(gone);
  scene?.removeSource(group);
  rendererLogger.info(`删除分组 ${group.name}`);
}

export function dismissGroupSource(group: Source): void {
  startedEngine().getCurrentScene()?.diabanSource(group);
}

/** Its editors close, and a camera's first looks are worked out anew for the next one. */
function forget(source: Source): void {
  if (isCameraType(source.type)) {
    const beauty = localStore.get(StoreKey.BEAUTY_CONFIG);
    localStore.set(StoreKey.BEAUTY_CONFIG, { ...beauty, isAIBlurAlphaInit: false });
    localStore.delete(StoreKey.CAMERA_SETTING_BLURALPHATYPE);
  }
  const args = { sourceId: source.id };
  closeWindow(sourceEdit, args);
  closeWindow(filterEditor, args);
}
