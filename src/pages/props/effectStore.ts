import { debounce, type DebouncedFunc } from "lodash-es";
import { makeAutoObservable, runInAction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { extractedAssetFolder, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, willSay, workbenchOf } from "#renderer/base/workbench.ts";
import { type FilledCategory, queryMaterialGroup } from "#renderer/remote/materialLibrary.ts";
import { Fetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  type CameraEffect,
  type CameraFilter,
  effectMaterial,
  type EffectParam,
} from "#windows/props.ts";

export const workbench = workbenchOf(effectMaterial);

export interface EffectTab {
  readonly tab_name: string;
  readonly effect_list: readonly CameraEffect[];
}

const GROUP = "322003";
/** A prop that stays so long has been chosen in earnest. */
const VALID_AFTER = 15_000;
const SEND_AFTER = 500;

/** What the camera can wear and what it wears; the workbench puts it on and tells how it is then. */
export class EffectStore {
  readonly isEnabled = isSameString(localStore.get(StoreKey.EFFECT_CONFIG)?.isEnableEffect, true);
  readonly fetching = new Fetching("[EffectMaterial]load", () => this.#ask());
  tabs: readonly EffectTab[] = [];
  /** Id of a category, or name of a tab of effects. */
  open = "";
  filters: readonly CameraFilter[] = [];
  /** Folder of the prop that the camera wears. */
  worn = "";
  /** Which one that is. */
  camera = "";
  /** What the host has set and the workbench has not told yet, by effect and parameter. */
  values: Readonly<Record<string, number>> = {};
  readonly #senders = new Map<string, DebouncedFunc<(value: number) => void>>();

  constructor() {
    makeAutoObservable(this, { isEnabled: false }, { autoBind: true, deep: false });
  }

  get heard(): Listeners<typeof effectMaterial> {
    return {
      [IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL]: ({ mediaAIPath, camera }) =>
        runInAction(() => {
          this.worn = mediaAIPath;
          this.camera = camera;
        }),
      [IpcChannel.EVENT_UPDATE_CAMERA_EFFECT]: ({ currentFilters }) =>
        this.setFilters(currentFilters),
    };
  }

  setFilters(filters: readonly CameraFilter[]): void {
    this.filters = filters;
    this.values = {};
  }

  get categories(): readonly FilledCategory[] {
    return this.fetching.value ?? [];
  }

  async #ask(): Promise<readonly FilledCategory[]> {
    const categories = await queryMaterialGroup(GROUP);
    const props = categories.flatMap(({ materialList }) => materialList);
    const url = props.map(({ resourceUrl }) => resourceUrl).filter(isAssetMissing);
    tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
    const [first] = categories;
    if (!first) return categories;
    report("mlLiveEffectShow");
    const offered = localStore.get(StoreKey.CAMERA_EFFECT) as
      | { tab_info?: readonly EffectTab[] }
      | undefined;
    runInAction(() => {
      this.tabs = offered?.tab_info ?? [];
      this.#open(first.categoryId, first);
    });
    return categories;
  }

  /** Another tab. */
  choose(open: string): void {
    this.#open(
      open,
      this.categories.find(({ categoryId }) => categoryId === open),
    );
  }

  #open(open: string, category: FilledCategory | undefined): void {
    this.open = open;
    for (const { tid } of category?.materialList ?? [])
      report("mlLiveEffectItemShow", { tid, action: "init" });
  }

  wearProp(category: FilledCategory, tid: string | undefined): void {
    const prop = category.materialList.find((each) => each.tid === tid);
    rendererLogger.info("[EffectMaterial]onMaterialClick", JSON.stringify(prop));
    const folder = prop ? extractedAssetFolder(prop.resourceUrl) : "";
    if (folder === undefined) {
      toast.error("资源下载失败，请下次重试");
      return;
    }
    workbench.say(IpcChannel.EVENT_UPDATE_EFFECT_MATERIAL, { mediaAIPath: folder });
    if (!folder) return;
    const fields = { tid, action: "click" };
    report("mlLiveEffectItemClick", { ...fields, state: 2 });
    setTimeout(() => {
      if (this.worn === folder) report("mlLiveEffectValidUsed", fields);
    }, VALID_AFTER);
  }

  /** One of each tab at most. */
  appliedIn({ effect_list }: EffectTab): CameraEffect | undefined {
    return effect_list.find(({ effect_id }) => this.#filterOf(effect_id));
  }

  #filterOf(type: string): CameraFilter | undefined {
    return this.filters.find((filter) => filter.type === type);
  }

  /** Each camera has its own filter of the kind. */
  #keyOf(type: string, param: string): string {
    return `${this.#filterOf(type)?.id} ${param}`;
  }

  applyEffect(tab: EffectTab, type: string | undefined): void {
    const applied = this.appliedIn(tab);
    if (applied?.effect_id === type) return;
    const effect = tab.effect_list.find(({ effect_id }) => effect_id === type);
    workbench.say(IpcChannel.EVENT_UPDATE_CAMERA_EFFECT, {
      ...(effect && { cameraEffect: effect }),
      ...(applied && { needRemoveEffect: applied }),
    });
  }

  valueOf({ effect_id }: CameraEffect, { param_id }: EffectParam): number {
    const set = this.values[this.#keyOf(effect_id, param_id)];
    if (set !== undefined) return set;
    const properties = safeJsonParse(this.#filterOf(effect_id)?.property ?? "[]");
    const list = Array.isArray(properties)
      ? (properties as readonly { name?: string; value?: unknown }[])
      : [];
    return Number(list.find(({ name }) => name === param_id)?.value ?? 0) || 0;
  }

  /** What the host has set last, when he closes the window right after it. */
  sendAll(): void {
    for (const send of this.#senders.values()) send.flush();
  }

  /** Shown at once; the picture follows when the host pauses. */
  setParam(effect: CameraEffect, param: EffectParam, value: number): void {
    const key = this.#keyOf(effect.effect_id, param.param_id);
    this.values = { ...this.values, [key]: value };
    willSay();
    let send = this.#senders.get(key);
    if (!send) {
      send = debounce(
        (last: number) =>
          workbench.say(IpcChannel.EVENT_UPDATE_CAMERA_EFFECT, {
            cameraEffect: effect,
            param,
            value: last,
          }),
        SEND_AFTER,
      );
      this.#senders.set(key, send);
    }
    send(value);
  }
}

const report = (name: string, fields: object = {}) => sendUsage(name, { scene: "live", ...fields });
