/*
 * Carries out what the host picks in the context menus of scenes and sources. Two tables map an
 * entry's type to a reaction; the two exported handlers first ask whether the picture may change,
 * then look the type up and await what the reaction returns. A type without a reaction does
 * nothing. Scene entries work on the engine's current scene, source entries on the source handed
 * in, save those that go through everything selected.
 */
import {
  SceneMenuAction,
  SceneOrderMove,
  SourceMenuAction,
  TransformAction,
} from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  openFilterEditWindow,
  openSourceEditWindow,
} from "#streaming/direction/editors/editWindows.ts";
import { openTransformEditor } from "#streaming/direction/editors/sourceTransform.ts";
import {
  deleteGroupSource,
  dismissGroupSource,
  tryRemoveSource,
} from "#streaming/direction/layers/removeSource.ts";
import { openSceneProjection, openSourceProjection } from "#streaming/direction/projections.ts";
import { askName } from "#streaming/direction/scenes/askName.tsx";
import {
  copyScene,
  mayEditScenes,
  removeScene,
  renameScene,
} from "#streaming/direction/scenes/scenes.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { directorStore } from "#streaming/state/directorStore.ts";
import { mayChangePicture } from "#streaming/state/pictureIsThere.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** An entry of a context menu, and the one of its sub-menu that the host chose. */
export interface MenuChoice {
  /**
   * Its type picks the reaction from the table.
   */
  main: MenuEntry;
  /**
   * Undefined when no entry of a sub-menu was chosen; the reactions that need one then do nothing.
   */
  sub: MenuEntry | undefined;
}

/**
 * The result may be a promise, which the handler awaits, or any other value, which it drops.
 */
type SceneReaction = (scene: Scene, choice: MenuChoice) => unknown;

/**
 * Partial, so that looking up an unlisted type gives undefined and the handler has to call with
 * `?.`.
 */
const onScene: Partial<Record<number, SceneReaction>> = {
  [SceneMenuAction.DUPLICATE]: copyScene,
  [SceneMenuAction.RENAME]: renameScene,
  [SceneMenuAction.REMOVE]: removeScene,
  [SceneMenuAction.PROJECTION](scene) {
    rendererLogger.info("View_FuncUse_ProjectionScene");
    openSceneProjection(scene);
  },
  // The entry carries the present state, so its opposite is sent: with is_draw true the helper is
  // set to false, and with is_draw unset to true.
  [SceneMenuAction.DRAW_SPACE]: (_, { main }) =>
    startedEngine().SetDrawSpacingHelper(!main.is_draw),
};

/**
 * Entries that go through even when mayEditScenes() says no. A new entry that alters scenes must
 * stay out of this list.
 */
const CHANGES_NOTHING: readonly number[] = [SceneMenuAction.PROJECTION, SceneMenuAction.DRAW_SPACE];

/**
 * For the entries in CHANGES_NOTHING mayEditScenes() is not even asked. A refusal shows the
 * warning whether or not there is a current scene; without a scene a permitted entry does nothing.
 */
export async function handleSceneMenuAction(choice: MenuChoice): Promise<void> {
  if (!mayChangePicture()) return;
  const scene = startedEngine().getCurrentScene();
  const isFree = CHANGES_NOTHING.includes(choice.main.type) || mayEditScenes();
  if (!isFree) toast.warning("本场直播已被黑屏处理，暂不能修改场景");
  else if (scene) await onScene[choice.main.type]?.(scene, choice);
}

type SourceReaction = (source: Source, choice: MenuChoice) => unknown;

/** Modes come first in the menu, then the two field orders. */
const FIELD_ORDERS_FROM = 9;

const onSource: Partial<Record<number, SourceReaction>> = {
  // A sub-entry without a source_uuid asks for a new group, one with it names the group to join.
  [SourceMenuAction.CREATE_GROUP]: (source, { sub }) =>
    sub && putIntoGroup(source, sub.source_uuid),
  [SourceMenuAction.RENAME]: renameSource,
  [SourceMenuAction.DELETE_GROUP]: deleteGroupSource,
  // Works on the selection, not on the source that was clicked. selection() returns a fresh array,
  // so removing sources does not disturb the loop, and tryRemoveSource decides on each one anew.
  [SourceMenuAction.DELETE]: () => selection().forEach(tryRemoveSource),
  [SourceMenuAction.DISMISS_GROUP]: () => {
    // what else is selected stays as it is
    for (const source of selection(true))
      if (source.type === SourceType.GROUP) dismissGroupSource(source);
  },
  [SourceMenuAction.SETTINGS]: openSourceEditWindow,
  [SourceMenuAction.PROJECTION]: (source) =>
    source.scene && openSourceProjection(source.scene, source),
  [SourceMenuAction.SCENE_PROJECTION]: (source) =>
    source.scene && openSceneProjection(source.scene),
  [SourceMenuAction.FILTER]: openFilterEditWindow,
  // The editor opens for the clicked source alone, while the other transforms go to all that is
  // selected. Without a preview they do nothing.
  [SourceMenuAction.TRANSFORM]: (source, { sub }) => {
    if (sub?.type === TransformAction.EDIT_TRANSFORM) openTransformEditor(source);
    else if (sub)
      for (const each of selection(true))
        rootStore().streaming.displayPreview?.setSourceTransformType(
          each,
          sub.type as TransformAction,
        );
  },
  [SourceMenuAction.SCALE_FILTERING]: (source, { sub }) =>
    sub && source.setScalFilterType(sub.type),
  // One sub-menu serves two settings, told apart by number: type 8 sets mode 8, type 9 sets field
  // order 0 and type 10 field order 1. Another mode in the menu means moving FIELD_ORDERS_FROM as
  // well.
  [SourceMenuAction.DEINTERLACING]: (source, { sub }) => {
    if (!sub) return;
    if (sub.type >= FIELD_ORDERS_FROM)
      source.setDeInterlaceFieldOrder(sub.type - FIELD_ORDERS_FROM);
    else source.setDeInterlaceMode(sub.type);
  },
};

/**
 * Awaits the reaction, so the promise ends only after a rename dialog or a group's deletion is
 * through.
 */
export async function handleSourceMenuAction(source: Source, choice: MenuChoice): Promise<void> {
  if (mayChangePicture()) await onSource[choice.main.type]?.(source, choice);
}

/**
 * With groups asked for, a selected member is left out if its group is selected too, so that it is
 * not handled a second time. Without them that check is off and the member stays in. No current
 * scene gives an empty list.
 */
function selection(withGroups = false): Source[] {
  const scene = startedEngine().getCurrentScene();
  // a group's members go with it
  return (scene?.getSourceListFlat(withGroups) ?? []).filter(
    ({ id, selected }) => selected && !(withGroups && scene?.isInGroupSource(id)?.selected),
  );
}

/** An existing group takes it on top; without one a new group takes its place. */
async function putIntoGroup(source: Source, groupUuid: string | undefined): Promise<void> {
  const scene = startedEngine().getCurrentScene();
  if (!scene) return;
  // A uuid that is no longer found in the scene counts as none, and a new group is made.
  const known = groupUuid ? scene.findSourceByUuid(groupUuid) : undefined;
  if (known) {
    const orderP = SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP;
    scene.moveOrder({ activeSource: source, overSource: known, isTop: true, orderP });
    return;
  }
  const group = scene.addGroupSource(source);
  // The group is made and opened before its name is asked for, so giving no name keeps the group
  // under the one it was created with.
  directorStore.setOpenList(group.id, true);
  await renameSource(group);
}

async function renameSource(source: Source): Promise<void> {
  const scene = startedEngine().getCurrentScene();
  const name = await askName({
    title: source.type === SourceType.GROUP ? "分组命名" : "元素命名",
    id: "rename-source-modal-input",
    placeholder: "请输入元素名称 最多10个字",
    name: source.name,
    emptyText: "请填写元素名称",
    // If nobody has the wished name, the source itself stands in, its id matches and the name is
    // free. Its own present name passes in the same way.
    isTaken: (wish) => (scene?.findSourceByName(wish) ?? source).id !== source.id,
  });
  if (!name) return;
  source.setName(name);
}
