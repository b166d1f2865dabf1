import { compareShallow, computed, makeObservable, observable } from "mobx";

import { OrderMove, SceneOrderMove } from "#common/sceneEditing.ts";
import { type SourceAddMode, SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import type { NativeScene, SourceEntry } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import {
  type Item,
  type Scene as SceneRecord,
  sceneOf,
} from "#platform/media/programme/programme.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { tempFileStore } from "#renderer/base/stores.ts";
import { SceneBridge } from "#streaming/sdk/bridge/sceneBridge.ts";
import { modelId } from "#streaming/sdk/modelId.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { filterOver, releaseLooseFilters } from "#streaming/sdk/models/filter.ts";
import { type OperationLog, Source, type SourceOwner } from "#streaming/sdk/models/source.ts";
import { programme } from "#streaming/sdk/programme.ts";

/**
 * What a drag in the source list came to. A is the dragged source, O the one it was dropped on;
 * GROUP is a group, NORMAL a source outside any group, IN one inside a group.
 */
export const DragMoveResult = {
  NO_MOVE: "NO_MOVE",
  MORE_NO_MOVE: "MORE_NO_MOVE",
  ERROR_MOVE: "ERROR_MOVE",
  A_GROUP_O_IN: "A_GROUP_O_IN",
  A_NORMAL_O_IN: "A_NORMAL_O_IN",
  A_NORMAL_O_GROUP: "A_NORMAL_O_GROUP",
  A_IN_O_NORMAL: "A_IN_O_NORMAL",
  A_IN_O_GROUP: "A_IN_O_GROUP",
  A_IN_O_IN: "A_IN_O_IN",
  A_GROUP_O_GROUP: "A_GROUP_O_GROUP",
  A_GROUP_O_NORMAL: "A_GROUP_O_NORMAL",
  A_NORMAL_O_NORMAL: "A_NORMAL_O_NORMAL",
  A_IN_O_BOTTOM: "A_IN_O_BOTTOM",
  A_IN_O_TOP: "A_IN_O_TOP",
  A_IN_TO_TOP: "A_IN_TO_TOP",
  A_NORMAL_TO_TOP: "A_NORMAL_TO_TOP",
  A_IN_TO_BOTTOM: "A_IN_TO_BOTTOM",
  A_NORMAL_TO_BOTTOM: "A_NORMAL_TO_BOTTOM",
} as const;
export type DragMoveResult = (typeof DragMoveResult)[keyof typeof DragMoveResult];

/** What a copied scene shares with the first. */
export const SceneDuplicateType = {
  OVLIVE_SCENE_DUP_REFS: 0,
  OVLIVE_SCENE_DUP_COPY: 1,
  OVLIVE_SCENE_DUP_PRIVATE_REFS: 2,
  OVLIVE_SCENE_DUP_PRIVATE_COPY: 3,
} as const;
export type SceneDuplicateType = (typeof SceneDuplicateType)[keyof typeof SceneDuplicateType];

interface SourceMove {
  readonly activeSource: Source;
  readonly overSource: Source;
  /** Above it; else below. */
  readonly isTop: boolean;
  readonly orderP?: SceneOrderMove;
  readonly oMoveLogParams?: OperationLog;
}

const intoGroup: ReadonlySet<SceneOrderMove> = new Set([
  SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP,
  SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_BOTTOM,
]);

const isInternal = (source: Source) => source.name.includes(INVISIBLE_SOURCE_MARK);

/** What a scene needs of the `StreamSdk` that it belongs to. */
export interface SceneOwner extends SourceOwner {
  /** Tells the service of the layers as they are now. */
  collectSourceInfoToReport(removed?: Source): unknown;
}

/**
 * A scene: its layers, the top one first, with groups one level deep. Which layers it has, and in what
 * order, is read from the programme; kept here are only the models of its sources.
 */
export class Scene {
  readonly bridge: SceneBridge;
  readonly sdkInstance: SceneOwner;
  readonly uuid: string;
  readonly id: string;
  readonly #models = observable.map<string, Source>(undefined, { deep: false });
  /** Displays in the windows where sources are edited, by source id. */
  readonly displayProjectionMap = new Map<string, Display>();

  constructor(streamSdk: SceneOwner, name = "", isHosts = true, native?: NativeScene) {
    this.bridge = new SceneBridge(name, isHosts, native);
    this.sdkInstance = streamSdk;
    this.uuid = this.bridge.GetUUID() ?? "";
    this.id = modelId("scene", this.uuid);
    makeObservable<Scene, "record">(this, {
      record: computed,
      name: computed,
      sources: computed({ equals: compareShallow }),
      groupSource: computed({ equals: compareShallow }),
    });
  }

  private get record(): SceneRecord | undefined {
    return sceneOf(programme(), this.uuid);
  }

  get name(): string {
    return this.record?.name ?? "";
  }

  get sources(): readonly Source[] {
    return this.modelsOf(this.record?.items ?? []);
  }

  get groupSource(): readonly Source[] {
    return this.sources.filter(({ type }) => type === SourceType.GROUP);
  }

  /** The models of these layers, in the same order. */
  modelsOf(items: readonly Item[]): readonly Source[] {
    return items.flatMap(({ source }) => this.#models.get(source) ?? []);
  }

  /** From now on this model stands for its source here. */
  takeModel(source: Source): void {
    source.scene = this;
    this.#models.set(source.uuid, source);
  }

  /** On top, or directly above the source at `index`. */
  addSource(source: Source, index = -1, mode?: SourceAddMode): boolean {
    if (this.findSourceById(source.id)) return false;
    rendererLogger.info("[StreamSdk] AddSource", source.type);
    const overSource = this.sources[index];
    this.takeModel(source);
    if (!isSameString(this.bridge.AddSource(source.bridge, mode)?.ret, true)) {
      rendererLogger.info("[StreamSdk]scene addSource fail");
      this.#models.delete(source.uuid);
      return false;
    }
    if (overSource) {
      const orderP = SceneOrderMove.ORDER_MOVE_UP; // above a group too, not into it
      this.moveOrder({ activeSource: source, overSource, isTop: true, orderP });
    }
    this.sdkInstance.collectSourceInfoToReport();
    return true;
  }

  /** From the scene that has it, which gives it up once this one is shown: what it plays goes on. */
  takeOver(source: Source): void {
    const { visible, locked, uneditable, bridge } = source;
    if (this.findSourceByUuid(source.uuid)) return; // this scene is a copy of the other one
    this.addSource(source);
    bridge.setVisible(visible);
    bridge.setLocked(locked);
    bridge.SetUneditable(uneditable);
  }

  giveUp(source: Source): void {
    if (source.scene === this) {
      this.removeSource(source);
      return;
    }
    this.bridge.GiveUp(source.bridge);
    this.#models.delete(source.uuid);
  }

  /** A new group in the source's place, with the source in it. */
  addGroupSource(source: Source): Source {
    const group = new Source(this.sdkInstance, SourceType.GROUP, "分组");
    if (this.addSource(group, this.sources.indexOf(source)))
      this.moveOrder({ activeSource: source, overSource: group, isTop: true });
    return group;
  }

  /** The group's members take its place. */
  diabanSource(group: Source): boolean {
    if (!this.sources.includes(group) || group.type !== SourceType.GROUP) return false;
    if (!this.bridge.DisbandGroup(group.bridge)) return false;
    this.#letGo(group);
    this.sdkInstance.collectSourceInfoToReport(group);
    return true;
  }

  /** A group goes with its members. False when the engine refuses. */
  removeSource(source: Source): boolean {
    const start = performance.now();
    if (!this.findSourceById(source.id)) return true;
    const { name, childSource: members } = source;
    rendererLogger.info("[remove source]", this.name, name);
    if (!this.#takeOut(source)) {
      rendererLogger.info("[remove source fail]", name);
      return false;
    }
    const isGroup = source.type === SourceType.GROUP;
    this.sdkInstance.services.logOperation({
      eventKey: isGroup ? "source_handle/g_delete" : "source_handle/delete",
      time: performance.now() - start,
      ...(isGroup && { taskCount: members.length }),
    });
    for (const member of members) this.sdkInstance.collectSourceInfoToReport(member);
    this.sdkInstance.collectSourceInfoToReport();
    return true;
  }

  #takeOut(source: Source): boolean {
    const members = source.childSource;
    if (!isSameString(this.bridge.RemoveSource(source.bridge)?.ret, true)) return false;
    for (const member of members) member.bridge.Release();
    for (const gone of [source, ...members]) this.#letGo(gone);
    return true;
  }

  #letGo(source: Source): void {
    source.preDestoryHandle();
    this.#models.delete(source.uuid);
    releaseLooseFilters(this.sdkInstance);
  }

  removeSourceByName(name: string): boolean {
    const source = this.findSourceByName(name);
    return source !== undefined && this.removeSource(source);
  }

  removeSourceById(id: string): boolean {
    const source = this.findSourceById(id);
    return source !== undefined && this.removeSource(source);
  }

  /** Drops one source beside, into or out of a group, or beside another. */
  moveOrder(move: SourceMove): DragMoveResult {
    const { activeSource: active, overSource: over } = move;
    const start = performance.now();
    if (active === over && this.sources.includes(active)) return DragMoveResult.NO_MOVE;
    const log = this.#moveLog(move);
    const result = this.#carryOut(active, over, move.orderP ?? orderOf(move));
    this.sdkInstance.services.logOperation({ ...log, time: performance.now() - start });
    return result;
  }

  #carryOut(active: Source, over: Source, order: SceneOrderMove): DragMoveResult {
    const [from, into] = [this.isInGroupSource(active.id), this.isInGroupSource(over.id)];
    const isGroup = active.type === SourceType.GROUP;
    if (isGroup && into) return DragMoveResult.A_GROUP_O_IN; // groups are never nested
    if (intoGroup.has(order)) {
      const result = this.moveSourceToGroup(active, over, order);
      const isFromGroup = from && result !== DragMoveResult.ERROR_MOVE;
      return isFromGroup ? DragMoveResult.A_IN_O_GROUP : result;
    }
    if (!this.bridge.MoveOrder(active.uuid, over.uuid, order)) return DragMoveResult.ERROR_MOVE;

    if (into) return from ? DragMoveResult.A_IN_O_IN : DragMoveResult.A_NORMAL_O_IN;
    if (from) return DragMoveResult.A_IN_O_NORMAL;
    if (!isGroup) return DragMoveResult.A_NORMAL_O_NORMAL;
    return over.type === SourceType.GROUP
      ? DragMoveResult.A_GROUP_O_GROUP
      : DragMoveResult.A_GROUP_O_NORMAL;
  }

  #moveLog({ activeSource: active, overSource: over, oMoveLogParams }: SourceMove): OperationLog {
    const all = this.getSourceListFlat(true);
    const isGroup = active.type === SourceType.GROUP;
    const distance = Math.abs(all.indexOf(active) - all.indexOf(over));
    const eventKey = isGroup ? "source_handle/g_move" : "source_handle/n_move";
    return {
      ...(oMoveLogParams ?? { eventKey, time: 0 }),
      taskCount: distance * (isGroup ? active.childSource.length || 1 : 1),
    };
  }

  moveSourceToGroup(source: Source, group: Source, order: SceneOrderMove): DragMoveResult {
    return this.bridge.MoveOrder(source.uuid, group.uuid, order)
      ? DragMoveResult.A_NORMAL_O_GROUP
      : DragMoveResult.ERROR_MOVE;
  }

  /** To the top or bottom of the whole scene, out of its group too. */
  moveOrderToTopOrBottom(move: { activeSource: Source; orderP: OrderMove }): void {
    const { activeSource: source, orderP } = move;
    const isTop = orderP === OrderMove.ORDER_MOVE_TOP;
    let result: DragMoveResult = DragMoveResult.NO_MOVE;
    const group = this.isInGroupSource(source.id);
    if (this.bridge.MoveOrder(source.uuid, "", orderP)) {
      result = DragMoveResult[`${group ? "A_IN" : "A_NORMAL"}_TO_${isTop ? "TOP" : "BOTTOM"}`];
      rendererLogger.info(`[moveOrderToTopOrBottom] ${source.name} 移动成功。order: ${orderP}`);
    }
    rendererLogger.info(`[moveOrderToTopOrBottom] 结果 ${result}`);
  }

  moveSourceUp(source: Source): void {
    this.#step(source, -1);
  }

  moveSourceDown(source: Source): void {
    this.#step(source, 1);
  }

  #step(source: Source, by: -1 | 1): void {
    const start = performance.now();
    const index = this.sources.indexOf(source);
    const overSource = index < 0 ? undefined : this.sources[index + by];
    if (overSource) {
      const isTop = by < 0;
      // beside a group, not into it
      const orderP = isTop ? SceneOrderMove.ORDER_MOVE_UP : SceneOrderMove.ORDER_MOVE_DOWN;
      this.moveOrder({ activeSource: source, overSource, isTop, orderP });
    }
    const time = performance.now() - start;
    this.sdkInstance.services.logOperation({ eventKey: "source_handle/move", time });
    this.sdkInstance.collectSourceInfoToReport();
  }

  /** The group that holds it. */
  isInGroupSource(id: string): Source | undefined {
    return this.groupSource.findLast((group) => group.childSource.some((child) => child.id === id));
  }

  findSourceById(id: string): Source | undefined {
    return this.#find((source) => source.id === id);
  }

  findSourceByUuid(uuid: string): Source | undefined {
    return this.#find((source) => source.uuid === uuid);
  }

  findSourceByName(name: string): Source | undefined {
    return this.#find((source) => source.name === name);
  }

  #find(isMeant: (source: Source) => boolean): Source | undefined {
    const members = this.groupSource.flatMap((group) => group.childSource);
    return this.sources.find(isMeant) ?? members.find(isMeant);
  }

  /** In the order of the layers, a group before its members. */
  findSourceByCb(isMeant: (source: Source) => boolean): Source | undefined {
    return this.sources.flatMap((source) => [source, ...source.childSource]).find(isMeant);
  }

  rename(name: string): true {
    this.bridge.SetName(name);
    return true;
  }

  /** All layers in order; groups themselves only when asked for, before their members. */
  getSourceListFlat(withGroups = false): Source[] {
    return this.sources.flatMap((source) =>
      source.type === SourceType.GROUP
        ? [...(withGroups ? [source] : []), ...source.childSource]
        : [source],
    );
  }

  /** New models of what the engine shows, without groups. */
  getOutputSourceList(): Source[] {
    const sources: Source[] = [];
    for (const entry of this.getSourceList()) this.getOutputSourceItem({ sources, s: entry });
    return sources;
  }

  /** The id is kept in the engine's source, so that it is the same next time. */
  getOutputSourceItem({ sources, s: entry }: { sources: Source[]; s: SourceEntry }): void {
    const { source: native } = entry;
    const known = safeJsonParse(native.GetSettings()) as { id?: string } | undefined;
    const id = known?.id ?? modelId("source", native.GetUUID());
    if (!known?.id) native.change({ id });
    if (entry.group_source_list.length > 0) {
      for (const member of entry.group_source_list)
        this.getOutputSourceItem({ sources, s: member });
      return;
    }
    const model = Source.make(this.sdkInstance, { id, native });
    model.scene = this; // for its flags, which are the output's own
    sources.push(model);
  }

  getSourceList(): SourceEntry[] {
    return this.bridge.GetSourceList() ?? [];
  }

  getDetectMissingFiles() {
    return this.bridge.DetectMissingFiles();
  }

  /** A model over a source that stands in this scene already. */
  restoreSourceByNativeInstance(
    native: NativeSource & { source_filter_list?: readonly NativeFilter[] },
  ): Source {
    for (const filter of native.source_filter_list ?? native.Filters())
      filterOver(this.sdkInstance, filter);
    const source = Source.make(this.sdkInstance, { native });
    this.takeModel(source);
    if (source.type === SourceType.IMAGE) source.httpImageUrl = uploadedAddress(source);
    return source;
  }

  /** The same sources once more, with an order and places of their own. Its models are still to come. */
  copy(name: string): Scene | null {
    const native = this.bridge.Duplicate(SceneDuplicateType.OVLIVE_SCENE_DUP_REFS, name);
    return native ? new Scene(this.sdkInstance, "", true, native) : null;
  }

  /** Whether it is kept for the next start. */
  setLocalSaved(saved: boolean): void {
    this.bridge.SetLocalSaved(saved);
  }

  getLocalSaved(): boolean | undefined {
    return this.bridge.GetLocalSaved();
  }

  /** Removes what the host has added; the program's own sources stay where they can be found. */
  clearSources(list: readonly Source[] = this.sources): void {
    this.#clear(list, (source) => isInternal(source) || source.goesAlong);
  }

  #clear(list: readonly Source[], stays: (source: Source) => boolean): void {
    for (const source of list) if (!stays(source)) this.#takeOut(source);
  }

  release(): void {
    this.#clear(this.sources, () => false);
    this.bridge.Release();
  }
}

function orderOf({ activeSource: active, overSource: over, isTop }: SourceMove): SceneOrderMove {
  if (over.type === SourceType.GROUP && active.type !== SourceType.GROUP) {
    return SceneOrderMove.OVLIVE_ORDER_MOVE_GROUP_TOP;
  }
  return isTop ? SceneOrderMove.ORDER_MOVE_UP : SceneOrderMove.ORDER_MOVE_DOWN;
}

/** Where a local picture was uploaded to; empty when it was not. */
export function uploadedAddress(source: Source): string {
  const file = source.getPropertyAndSettingValueByName("file");
  const uploaded = tempFileStore.get(StoreKey.LOCAL_IMAGE_SOURCE_UPLOADED);
  return uploaded?.[String(file)] ?? "";
}
