import { isEmpty } from "lodash-es";
import { makeAutoObservable, runInAction } from "mobx";
import { createContext, use } from "react";

import { FilterListAction } from "#common/filters.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { TransformAction } from "#common/sceneEditing.ts";
import { isSource } from "#common/sourceKinds.ts";
import { GREEN_DATA_DEFAULTS, type GreenData, greenDataFrom } from "#pages/sourceEdit/greenData.ts";
import { readMountData } from "#pages/sourceEdit/mountData.ts";
import {
  completeSettings,
  type Settings,
  tellsDefaults,
  updateOf,
} from "#pages/sourceEdit/sourceSettings.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Listeners } from "#renderer/base/workbench.ts";
import { type SoundEditor, withSetting } from "#renderer/ui/AdvancedAudioSettings.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import type { OpenedWith } from "#windows/contract.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";
import type { sourceEdit } from "#windows/sourceEdit.ts";

/** A filter that puts itself back says so after about a second; the panel waits no longer than this. */
const RESET_WITHIN = 1500;

/**
 * The source that the window edits, as the workbench last told of it, with the host's own changes over
 * it. Each change goes to the workbench at once; the engine's answer is the new truth.
 */
export class SourceEditStore {
  page = readMountData({});
  properties: readonly Property[] = [];
  /** As the engine has them. */
  engineSettings: Settings = {};
  /** As the window shows them. */
  settings: Settings = {};
  greenData: GreenData = GREEN_DATA_DEFAULTS;
  /** A filter is putting itself back: its panel shows old values. */
  isResetting = false;
  /** What must be settled before the window closes. */
  readonly beforeClose = new Set<() => unknown>();

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** With what the window was opened with. */
  mount(given: OpenedWith<typeof sourceEdit>): void {
    this.page = readMountData(given);
    if (this.page.sourceId) this.#load(given.sourceProperty, given.sourceSetting, true);
  }

  /** What the workbench tells; what is about another source is for another window. */
  get heard(): Listeners<typeof sourceEdit> {
    return {
      [IpcChannel.EVENT_UPDATE_SOURCE_SETTING]: (told) => {
        if (!this.#isMine(told.sourceId)) return;
        this.#load(told.newProperty ?? "[]", told.newSetting);
        if (told.volControl) this.#showSound(told.volControl);
        const { titleName = this.page.titleName } = told;
        if (titleName !== this.page.titleName) this.page = { ...this.page, titleName };
      },
      [IpcChannel.EVENT_UPDATE_FILTER_SETTING]: ({ filterId, newSetting, newProperty }) => {
        const filter = this.page.filters.find(({ id }) => id === filterId);
        const [setting, property] = [safeJsonParse(newSetting), safeJsonParse(newProperty)];
        if (!filter) return;
        this.#setFilter({
          ...filter,
          ...(setting instanceof Object && { setting: setting as Settings }),
          ...(Array.isArray(property) && { property: property.filter(Boolean) as Property[] }),
        });
        this.#endReset();
      },
      [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: (told) => {
        rendererLogger.info("[Green]", IpcChannel.EVENT_GREEN_WINDOW_MOUNTED, told);
        if (!(told["color"] instanceof Object)) {
          rendererLogger.error("[Green]setColor error", told);
          toast.error("绿幕背景转换错误，请尝试重新添加摄像头");
        }
        this.greenData = { ...this.greenData, ...greenDataFrom(told) };
      },
      [WindowEvent.EVENT_UPDATE_FILTER_CONFIG]: ({ sourceId, filters }) => {
        if (!this.#isMine(sourceId)) return;
        rendererLogger.info("同步所有滤镜的设定值和状态");
        this.#setFilters(filters);
      },
    };
  }

  #isMine(sourceId: unknown): boolean {
    return sourceId === this.page.sourceId;
  }

  /** The host's change of the green screen, until the workbench tells how it is set. */
  showGreen(changes: GreenData): void {
    this.greenData = { ...this.greenData, ...changes };
  }

  /** What the host has changed. */
  updateForm(changes: Settings): void {
    if (isEmpty(changes)) return;
    const update = updateOf(this.page.sourceType, changes, this.settings);
    this.settings = { ...this.settings, ...update };
    this.#send(update);
  }

  /**
   * The only way in which a camera's panels change a filter. Exactly the changes travel: the workbench
   * reads a reset off their keys.
   */
  onSettingChange(filter: FilterRecord, changes: Settings, needCallback = false): void {
    // the panel may hold an older record
    const newest = this.page.filters.find(({ id }) => id === filter.id) ?? filter;
    this.#setFilter({ ...newest, setting: { ...newest.setting, ...changes } });
    workbench.say(IpcChannel.EVENT_FILTER_ACTION, {
      sourceId: this.page.sourceId,
      filter: { ...filter, setting: changes },
      action: FilterListAction.UPDATE,
      needCallback,
    });
  }

  /** Viewers see these in place of the filter's own, which come back with their next change or without this page. */
  showMeanwhile({ name }: FilterRecord, setting: Settings): void {
    workbench.say(IpcChannel.EVENT_FILTER_ACTION, {
      sourceId: this.page.sourceId,
      filter: { name, setting },
      action: FilterListAction.UPDATE,
      isMeanwhile: true,
    });
  }

  /** Has a filter put settings back to their defaults, and waits for what they are then. */
  resetFilter(filter: FilterRecord, changes: Settings): void {
    this.isResetting = true;
    setTimeout(() => this.#endReset(), RESET_WITHIN);
    this.onSettingChange(filter, changes, true);
  }

  #endReset(): void {
    runInAction(() => (this.isResetting = false));
  }

  /** The host closes the window. The workbench takes away what has got no file or words. */
  leave(): void {
    const { sourceId, sourceType } = this.page;
    if (!isSource(sourceType, "filledInEditor")) return;
    const newSetting = JSON.stringify(this.settings);
    workbench.say(IpcChannel.EVENT_DELETE_SOURCE_SETTING, { sourceId, newSetting });
  }

  /** A button of the source's, or with a type one that turns its picture. */
  onPropertyButtonClick(buttonName: string, type?: TransformAction): void {
    workbench.say(IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK, {
      sourceId: this.page.sourceId,
      buttonName,
      ...(type !== undefined && { type }),
    });
  }

  #showSound(volControl: SoundRecord): void {
    this.page = { ...this.page, volControl };
  }

  /** What the host does to the source's sound: shown at once, then said. */
  readonly sound: SoundEditor = {
    change: (change) => {
      const { volControl } = this.page;
      if (!volControl) return;
      this.#showSound({ ...volControl, ...change });
      workbench.say(IpcChannel.EVENT_UPDATE_VOLUME_INFO, { uuid: volControl.uuid, ...change });
    },
    filter: (type, value) => {
      const { volControl } = this.page;
      if (!volControl) return;
      this.#showSound({ ...volControl, ...withSetting(volControl, type, value) });
      workbench.say(IpcChannel.EVENT_VOLCONTROL_FILTER_ACTION, {
        type,
        filter: { uuid: volControl.uuid },
        setting: { [type]: value },
      });
    },
  };

  filterOf(type: string): FilterRecord | undefined {
    return this.page.filters.find((filter) => filter.type === type);
  }

  #setFilter(filter: FilterRecord): void {
    this.#setFilters(this.page.filters.map((each) => (each.id === filter.id ? filter : each)));
  }

  #setFilters(filters: readonly FilterRecord[]): void {
    runInAction(() => (this.page = { ...this.page, filters }));
  }

  #send(newSetting: Settings): void {
    workbench.say(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, {
      sourceId: this.page.sourceId,
      newSetting: JSON.stringify(newSetting),
    });
  }

  #load(propertyText = "", settingText = "", isFirst = false): void {
    const properties = safeJsonParse(propertyText);
    if (!Array.isArray(properties)) {
      rendererLogger.info("[SourceEdit]property is null");
      return;
    }
    const { sourceType } = this.page;
    const loaded = completeSettings(
      (properties as (Property | null)[]).filter((property) => property !== null),
      (safeJsonParse(settingText) ?? {}) as Settings,
    );
    rendererLogger.info("[SourceEdit]settings", JSON.stringify(loaded.settings));
    const isCompleted = Object.keys(loaded.defaults).length > 0;
    rendererLogger.info("[SourceEdit]hasSettingsChanged", isCompleted, isFirst);
    this.properties = loaded.properties;
    this.engineSettings = loaded.settings;
    this.settings = { ...this.settings, ...loaded.settings };
    // these alone: the source may have changed while the window was opening
    if (isCompleted && isFirst && tellsDefaults(sourceType, loaded.settings))
      this.#send(updateOf(sourceType, loaded.defaults, loaded.settings));
  }
}

export const SourceEditContext = createContext<SourceEditStore | undefined>(undefined);

/** The store of the window's page, for its panels. */
export function useSourceEdit(): SourceEditStore {
  const store = use(SourceEditContext);
  if (!store) throw new Error("A panel of the source editor stands outside of it.");
  return store;
}
