import { throttle } from "lodash-es";
import { makeAutoObservable } from "mobx";

import { FilterListAction, CAMERA_FILTER_TYPES, LUT_FILTER } from "#common/filters.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import type { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { completed, leftOut } from "#pages/filterEditor/filterRules.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type Listeners, willSay, workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { OpenedWith } from "#windows/contract.ts";
import { filterEditor, type OfferedFilters } from "#windows/filterEditor.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

export const workbench = workbenchOf(filterEditor);

type Settings = Readonly<Record<string, unknown>>;
/** A slider that moves is heard so many times a second by the engine. */
const SAID_EVERY = 50;

/** The filters of the window's one source, in the order in which they work. */
export class FilterStore {
  sourceId = "";
  sourceType: SourceType | undefined = undefined;
  offered: OfferedFilters = {};
  filters: readonly FilterRecord[] = [];
  selectedId = "";
  /** The kind that the host is naming. */
  creating: { readonly type: string; readonly name: string } | undefined = undefined;
  #unsaid: Settings = {};

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  mount(opened: OpenedWith<typeof filterEditor>): void {
    const { sourceId, sourceType, availableFilters, filters = [] } = opened;
    if (!sourceId) return;
    this.sourceId = sourceId;
    this.sourceType = sourceType;
    this.offered = (safeJsonParse(availableFilters) ?? {}) as OfferedFilters;
    this.filters = filters;
  }

  get heard(): Listeners<typeof filterEditor> {
    return {
      [IpcChannel.EVENT_INIT_FILTER_INSTANCE]: ({ sourceId, filter }) => {
        if (sourceId !== this.sourceId) return;
        this.filters = [...this.filters, filter];
        this.select(filter);
      },
      [WindowEvent.EVENT_UPDATE_FILTER_CONFIG]: ({ sourceId, filters }) => {
        if (sourceId !== this.sourceId) return;
        rendererLogger.info("同步所有滤镜的设定值和状态");
        this.filters = filters.map((filter) =>
          filter.id === this.selectedId ? completed(filter) : filter,
        );
      },
    };
  }

  get isCamera(): boolean {
    return isCameraType(this.sourceType);
  }

  get selected(): FilterRecord | undefined {
    return this.filters.find(({ id }) => id === this.selectedId);
  }

  /** What can be added under a heading. */
  kindsOf(category: string): OfferedFilters[string] {
    const withoutKeys = localStore.isOn(StoreKey.UNABLE_CHROME_AND_COLOR_FILTER);
    const left = leftOut(this.isCamera, withoutKeys);
    return (this.offered[category] ?? []).filter(({ type }) => !left.includes(type));
  }

  select(filter: FilterRecord): void {
    this.#say.flush();
    this.selectedId = filter.id;
    this.#replace(completed(filter));
  }

  #replace(filter: FilterRecord): void {
    this.filters = this.filters.map((each) => (each.id === filter.id ? filter : each));
  }

  /** The host sees it at once. */
  set(changes: Settings): void {
    const { selected } = this;
    if (!selected) return;
    this.#replace({ ...selected, setting: { ...selected.setting, ...changes } });
    this.#unsaid = { ...this.#unsaid, ...changes };
    willSay();
    this.#say();
  }

  readonly #say = throttle(() => {
    const { selected } = this;
    if (selected) this.#act(FilterListAction.UPDATE, { ...selected, setting: this.#unsaid });
    this.#unsaid = {};
  }, SAID_EVERY);

  #act(action: FilterListAction, filter: FilterRecord): void {
    workbench.say(IpcChannel.EVENT_FILTER_ACTION, { sourceId: this.sourceId, filter, action });
  }

  press(buttonName: string): void {
    workbench.say(IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK, {
      sourceId: this.sourceId,
      buttonName,
    });
  }

  remove(filter: FilterRecord): void {
    const isOwn = this.isCamera && (CAMERA_FILTER_TYPES as readonly string[]).includes(filter.type);
    if (!isOwn) {
      this.#say.flush();
      this.filters = this.filters.filter(({ id }) => id !== filter.id);
      this.#act(FilterListAction.DELETE, filter);
    }
    this.selectedId = "";
  }

  toggle(filter: FilterRecord): void {
    if (filter.type === LUT_FILTER && localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT)) {
      toast.error("您已开启商品无滤镜，滤镜功能暂不可用，可去直播设置关闭后再调整");
      return;
    }
    const toggled = { ...filter, visible: !filter.visible };
    this.#replace(toggled);
    this.#act(FilterListAction.TOGGLE_VISIBLE, toggled);
  }

  /** Trades places with its neighbour in the whole list, also with one that is not shown. */
  move(filter: FilterRecord, by: 1 | -1): void {
    const place = this.filters.findIndex(({ id }) => id === filter.id);
    const neighbour = this.filters[place + by];
    if (place < 0 || !neighbour) return;
    this.filters = this.filters.with(place, neighbour).with(place + by, filter);
    this.#act(by < 0 ? FilterListAction.MOVE_UP : FilterListAction.MOVE_DOWN, filter);
  }

  startCreating(type: string, name: string): void {
    this.creating = { type, name };
  }

  stopCreating(): void {
    this.creating = undefined;
  }

  create(given: string): void {
    const name = given.trim();
    if (!this.creating || name === "") return;
    if (this.filters.some((filter) => filter.name === name)) {
      toast.error("请勿创建同名滤镜");
      return;
    }
    const { type } = this.creating;
    workbench.say(IpcChannel.EVENT_CREATE_FILTER, { sourceId: this.sourceId, type, name });
    this.stopCreating();
  }
}
