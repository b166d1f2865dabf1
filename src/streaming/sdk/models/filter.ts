import { invert } from "lodash-es";
import { computed, makeObservable } from "mobx";

import { BEAUTY_FILTER } from "#common/filters.ts";
import type { FilterSetting, FilterSettings, FilterType } from "#common/filterSettings.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import type { Property } from "#platform/media/client/property.ts";
import type { Ending, Filter as KeptFilter } from "#platform/media/programme/programme.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { configLocalStore, localStore } from "#renderer/base/stores.ts";
import {
  type Names,
  transformGetProperty,
  transformGetSettings,
  transformSetSettings,
} from "#renderer/remote/beauty/beautyNames.ts";
import { bridgeModel } from "#streaming/sdk/bridge/bridgeModel.ts";
import { FilterBridge, FilterCallbackType } from "#streaming/sdk/bridge/filterBridge.ts";
import { modelId } from "#streaming/sdk/modelId.ts";
import { programme } from "#streaming/sdk/programme.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** What is asked of a filter through its callback data. */
export const FilterDataRequest = {
  GET_PROPERTY: 100,
  GET_SETTING: 101,
} as const;
export type FilterDataRequest = (typeof FilterDataRequest)[keyof typeof FilterDataRequest];

type Settings = Readonly<Record<string, unknown>>;

/** Any of these keeps the beauty filter off the graphics adapter. */
const blacklists = [
  "isBlackLocalGpuOfOpenCL",
  "isBlackListGpuOfOpenCL",
  "isBlackListUidOfDisableOpenCL",
];

/** What a filter needs of the `StreamSdk` that it belongs to. */
export interface FilterOwner {
  /** Of all sources, by their uuid. */
  readonly filterModels: Map<string, Filter>;
}

/** The model of a filter that the engine has: one, however many scenes show its source. */
export function filterOver(streamSdk: FilterOwner, native: NativeFilter): Filter {
  return streamSdk.filterModels.get(native.uuid) ?? new Filter(streamSdk, "", "", native);
}

/** Filters go with their source, once no scene shows it: then nobody calls them back any more. */
export function releaseLooseFilters({ filterModels }: FilterOwner): void {
  const { filters } = programme();
  for (const [uuid, filter] of filterModels) if (!filters[uuid]) filter.Release();
}

const FilterOperations = bridgeModel<FilterBridge>()({
  MoveOrder: "MoveOrder",
  SetVisible: "SetVisible",
  SetFilterCallbackData: "SetFilterCallbackData",
  RegisterFilterCallback: "RegisterFilterCallback",
  BindSource: "BindSource",
  UnBindSource: "UnBindSource",
});

/**
 * A filter of a source. The beauty filter speaks two languages: its own names towards the engine, those
 * of the remote beauty configuration towards the windows.
 */
export class Filter<Type extends FilterType = FilterType> extends FilterOperations {
  readonly bridge: FilterBridge;
  readonly sdkInstance: FilterOwner;
  readonly id: string;
  readonly type: string;
  /** The list that was read last, as JSON text. */
  property: string | undefined;
  readonly name: string;
  /** From the filter's names to those of the configuration, and back. */
  keyMap: Names = {};
  invertKeyMap: Names = {};
  /** Then nothing is translated. */
  readonly enableDegradeDynamicFilters = localStore.isOn(StoreKey.ENABLE_DEGRADE_DYNAMIC_FILTERS);

  constructor(streamSdk: FilterOwner, type: string, name: string, native?: NativeFilter) {
    super();
    this.bridge = new FilterBridge(type, name, native);
    this.sdkInstance = streamSdk;
    this.id = modelId("filter", this.bridge.GetUUID());
    this.name = this.bridge.GetName() ?? "";
    this.type = this.bridge.Id() ?? "";
    makeObservable<Filter, "record">(this, {
      record: computed,
      visible: computed,
      settings: computed,
      properties: computed,
    });
    streamSdk.filterModels.set(this.bridge.GetUUID() ?? "", this);
    if ((type || native?.Id()) === BEAUTY_FILTER) this.#setUpBeauty();
  }

  private get record(): KeptFilter | undefined {
    return programme().filters[this.bridge.GetUUID() ?? ""];
  }

  get visible(): boolean {
    return this.record?.visible ?? true;
  }

  initConfig(): void {
    this.keyMap = configLocalStore.get(StoreKey.CONFIG_LOCAL_CAMERA_PYXO) ?? {};
    this.invertKeyMap = invert(this.keyMap);
  }

  #setUpBeauty(): void {
    this.initConfig();
    const config = localStore.get(StoreKey.BEAUTY_CONFIG);
    this.#listenToBeauty();
    if (!config) {
      this.adopt({ isInitSettings: true });
      return;
    }
    const isEnableOpencl =
      localStore.isOn(StoreKey.IS_OPENCL_SUPPORTED) &&
      !blacklists.some((name) => isSameString(config[name], true));
    const reasons = Object.fromEntries(blacklists.map((name) => [name, config[name]]));
    const { isEnableCuda } = config as { isEnableCuda?: unknown };
    rendererLogger.info("[Filter]BeautyConfig", { isEnableOpencl, ...reasons, isEnableCuda });
    const app_info = JSON.stringify(localStore.get(StoreKey.APP_INFO) ?? {});
    this.adopt({ ...config, isEnableOpencl, app_info });
  }

  #listenToBeauty(): void {
    this.RegisterFilterCallback(
      FilterCallbackType.OVLIVE_QSTBEAUTY_YQ,
      (data) => rendererLogger.info("[Filter]RegisterFilterCallback OVLIVE_QSTBEAUTY_YQ", data),
      { callbackType: NativeCallbackType.FILTER_YQ_CALLBACK },
    );
    this.RegisterFilterCallback(
      FilterCallbackType.OVLIVE_QSTBEAUTY_BIZ_DATA,
      (data: string | undefined) => {
        rendererLogger.info("[Filter]RegisterFilterCallback OVLIVE_QSTBEAUTY_BIZ_DATA", data);
        const message = safeJsonParse(data || "{}") as { type?: number; Info?: string } | undefined;
        if (message?.type !== FilterDataRequest.GET_PROPERTY) return;
        if (message.Info) this.bridge.SetSettings(message.Info); // in the filter's own names already
        this.GetProperty();
      },
      { callbackType: NativeCallbackType.FILTER_BIZEDATA_CALLBACK },
    );
  }

  /** JSON text of a list. */
  GetProperty(): string | undefined {
    this.property = this.#translated(this.bridge.GetProperty(), (text) =>
      transformGetProperty({ ...text, configMap: this.keyMap }),
    );
    return this.property;
  }

  /** `GetProperty` as it is now. */
  get properties(): string {
    return (this.record && this.GetProperty()) ?? "[]";
  }

  /** JSON text of an object. */
  GetSettings(): string | undefined {
    return this.#translated(this.bridge.GetSettings(), (text) =>
      transformGetSettings({ ...text, configMap: this.keyMap }),
    );
  }

  /** `GetSettings` as a record. */
  get settings(): { readonly [Name in FilterSetting<Type>]?: unknown } {
    return this.record ? (safeJsonParse(this.GetSettings()) ?? {}) : {};
  }

  /** The other settings stay. */
  change(settings: FilterSettings<Type>): void {
    this.adopt(settings);
  }

  /** Viewers see these in place of its own until that end, or until one of them is changed. */
  changeMeanwhile(settings: FilterSettings<Type>, ending: Ending): void {
    const translated = this.#toOwnNames(JSON.stringify(settings));
    if (translated !== undefined) this.bridge.SetMeanwhile(translated, ending);
  }

  /** As a window or the service gives them: each value is checked where it is read. */
  adopt(settings: object): void {
    this.SetSettings(JSON.stringify(settings));
  }

  /** JSON text of the settings to change. */
  SetSettings(json: string): void {
    const translated = this.#toOwnNames(json);
    if (translated !== undefined) this.bridge.SetSettings(translated);
  }

  #toOwnNames(json: string): string | undefined {
    return this.#translated(json, (text) =>
      transformSetSettings({ ...text, invertConfigMap: this.invertKeyMap }),
    );
  }

  #translated(
    data: string | undefined,
    translate: (text: { data: string; filterType: string }) => string | undefined,
  ): string | undefined {
    if (!data || this.enableDegradeDynamicFilters) return data;
    return translate({ data, filterType: this.type }) ?? data;
  }

  /** As set, or the default that its property names. */
  getPropertyAndSettingValueByName(
    name: FilterSetting<Type>,
    properties?: readonly Property[],
    settings?: Settings,
  ): unknown {
    const value = (settings ?? this.settings)[name];
    if (value !== undefined && value !== null) return value;
    const known = properties ?? (safeJsonParse(this.GetProperty()) as Property[] | undefined);
    return known?.find((property) => property.name === name)?.value;
  }

  Release(): void {
    this.sdkInstance.filterModels.delete(this.bridge.GetUUID() ?? "");
    this.bridge.Release();
  }

  /** As other windows get it. */
  toJs(): FilterRecord {
    const property = (safeJsonParse(this.property) ??
      safeJsonParse(this.GetProperty()) ??
      []) as Property[];
    const { id, name, visible, type, settings: setting } = this;
    return { id, name, visible, type, property, setting };
  }
}
