import { compareShallow, computed, makeObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { ImageCallbackEvent, ImageLoadFailReason, MediaStateEvent } from "#common/media.ts";
import type { MonitoringType } from "#common/sound.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import type { Property, PropertyChoice } from "#platform/media/client/property.ts";
import { choicesOf } from "#platform/media/client/propertyChoices.ts";
import {
  type Item,
  sceneOf,
  type Source as SourceRecord,
} from "#platform/media/programme/programme.ts";
import { filesOf } from "#platform/media/programme/settingValues.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { Callback, CallbackOptions } from "#streaming/sdk/bridge/callbackRegistry.ts";
import { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";
import { newModelId } from "#streaming/sdk/modelId.ts";
import { Filter, type FilterOwner } from "#streaming/sdk/models/filter.ts";
import { LifeCycleHookBase } from "#streaming/sdk/models/lifeCycleHookBase.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { layersOf, programme, running } from "#streaming/sdk/programme.ts";

interface ImageEvent {
  readonly method: ImageCallbackEvent;
  readonly params?: unknown;
}
type SelectionListener = (selected: boolean) => void;
type ImageListener = (event: ImageEvent) => void;

const SET_MEDIA_POS_CALL_BACK_GLOBAL = "SET_MEDIA_POS_CALL_BACK_GLOBAL";

const loadFailures: Partial<Record<string, string>> = {
  [ImageLoadFailReason.SizeOverflow]: "检测到您添加的图片尺寸过大，请调整尺寸后再重试",
  [ImageLoadFailReason.MemoryOverflow]: "检测到您添加的图片尺寸过大，请调整尺寸后再重试",
  [ImageLoadFailReason.Unknown]: "检测到您添加的图片加载失败，请调整后再重试",
};

const FILM_FAILED = "检测到您添加的视频加载失败，请调整后再重试";

/** What a source needs of the `StreamSdk` that it belongs to. */
export interface SourceOwner extends FilterOwner {
  readonly services: {
    /** Seconds; 0 keeps a toast until it is closed. */
    readonly toast: {
      info(text: string, seconds?: number): void;
      error(text: string, seconds?: number): void;
      /** The trouble that this text told of is over. */
      close(text: string): void;
    };
    /** Fits a new source to the screen at its first picture. */
    checkSourceAdaptSize(source: Source): void;
    /** How long an operation took. */
    logOperation(event: OperationLog): void;
  };
  /** Gives a new camera what it begins with. */
  setUpCamera(camera: Source, type: SourceType | undefined): void;
}

export interface OperationLog {
  /** A path such as "source_handle/n_move". */
  readonly eventKey: string;
  readonly time: number;
  readonly taskCount?: number;
}

/**
 * A layer of a scene, or a group of layers. What the host sees of it is read from the programme: whoever
 * draws it follows every change, wherever that was made.
 */
export class Source extends LifeCycleHookBase<Source> {
  readonly bridge: SourceBridge;
  readonly sdkInstance: SourceOwner;
  readonly uuid: string;
  readonly id: string;
  readonly type: SourceType | undefined;
  /** The scene whose layer it is, once it is one. */
  scene: Scene | undefined;
  missingFile = false;
  /** Where a local picture was uploaded to. */
  httpImageUrl = "";
  readonly selectionCallback: SelectionListener[] = [];
  /** Its first picture is fitted to the screen. */
  shouldCheckAdaptSize = false;
  readonly imageCallback: ImageListener[] = [];
  extraInfo: unknown;
  /** What the beauty and filter editors keep here. */
  cacheMeiyanSettings: unknown;
  cacheLvjingSettings: unknown;
  cacheLutVisible: unknown;
  /** What the host was told of its file and has not mended yet. */
  #failure: string | undefined;
  /** What it was when the programme had it last: a source that is gone keeps its name. */
  #last: SourceRecord | undefined;

  constructor(
    streamSdk: SourceOwner,
    type?: SourceType,
    name?: string,
    id?: string,
    onSelection?: SelectionListener,
    onImage?: ImageListener,
    native?: NativeSource,
    settings?: string,
  ) {
    super();
    this.bridge = new SourceBridge(type, name, settings, native);
    this.sdkInstance = streamSdk;
    this.uuid = this.bridge.GetUUID() ?? "";
    this.id = id ?? newModelId("source");
    makeObservable<Source, "record" | "layer">(this, {
      record: computed,
      layer: computed,
      name: computed,
      visible: computed,
      locked: computed,
      selected: computed,
      uneditable: computed,
      settings: computed,
      filmShare: computed,
      isCleared: computed,
      filters: computed({ equals: compareShallow }),
      childSource: computed({ equals: compareShallow }),
    });
    if (onImage) this.imageCallback.push(onImage);
    this.#listenByType(type);
    if (this.bridge.visible) this.type = this.bridge.InputType();
    this.#tellPosition();
    if (onSelection) this.selectionCallback.push(onSelection);
    this.bridge.onSelect((text: string) => this.#takeSelection(text), this.#own);
  }

  private get record(): SourceRecord | undefined {
    this.#last = programme().sources[this.uuid] ?? this.#last;
    return this.#last;
  }

  private get layer(): Item | undefined {
    const scene = this.scene && sceneOf(programme(), this.scene.uuid);
    return scene && layersOf(scene).get(this.uuid);
  }

  get name(): string {
    const name = this.record?.name ?? "";
    return this.bridge.visible ? name : `${INVISIBLE_SOURCE_MARK}${name}`;
  }

  get visible(): boolean {
    return (this.layer ?? this.record?.flags)?.visible ?? true;
  }

  get locked(): boolean {
    return (this.layer ?? this.record?.flags)?.locked ?? false;
  }

  get selected(): boolean {
    return (this.layer ?? this.record?.flags)?.selected ?? false;
  }

  get uneditable(): boolean {
    return (this.layer ?? this.record?.flags)?.uneditable ?? false;
  }

  /** In working order; the same ones in every scene that shows the source. */
  get filters(): readonly Filter[] {
    const { filterModels } = this.sdkInstance;
    return (this.record?.filters ?? []).flatMap((uuid) => filterModels.get(uuid) ?? []);
  }

  /** A group's members, the top one first. */
  get childSource(): readonly Source[] {
    return this.scene?.modelsOf(this.layer?.members ?? []) ?? [];
  }

  /** Nobody else's callbacks take the place of these. */
  get #own(): CallbackOptions {
    return { key: this.bridge.modelKey };
  }

  #takeSelection(text: string): void {
    if (!text) return;
    const event = safeJsonParse(text) as { select?: unknown; scene?: string } | undefined;
    // the same source can be selected in one scene and not in another
    if (event?.scene !== this.bridge.nativeIns?.scene) return;
    const selected = isSameString(event?.select, true);
    for (const listener of this.selectionCallback) listener(selected);
  }

  #listenByType(type: SourceType | undefined): void {
    if (type === SourceType.IMAGE || type === undefined) {
      this.bridge.SetImageCallBack((event: ImageEvent) => {
        rendererLogger.info("[StreamSdk]SetImageCallBack", JSON.stringify(event));
        this.#onImageEvent(event, type !== undefined);
        for (const listener of this.imageCallback) listener(event);
      }, this.#own);
    } else if (type === SourceType.MEDIA) {
      this.bridge.SetMediaStateCallBack((event: { method: MediaStateEvent }) => {
        rendererLogger.info("[StreamSdk]SetMediaStateCallBack", JSON.stringify(event));
        if (event.method === MediaStateEvent.MediaStartRendering) this.#startedRendering();
        else if (event.method === MediaStateEvent.MediaError && !this.uneditable)
          this.#tellFailure(FILM_FAILED);
      }, this.#own);
    } else if (isCameraType(type)) {
      this.sdkInstance.setUpCamera(this, type);
    }
  }

  /** Failures and sizes concern only a picture that the host has just added. */
  #onImageEvent({ method, params }: ImageEvent, isNew: boolean): void {
    if (method === ImageCallbackEvent.ImageSourceNeedInitLinearAlpha) {
      this.setSettings('{"linear_alpha":true}');
    } else if (isNew && method === ImageCallbackEvent.SourceLoadFailed) {
      const text = loadFailures[String(params)];
      if (text) this.#tellFailure(text);
    } else if (isNew && method === ImageCallbackEvent.SourceStartRendering)
      this.#startedRendering();
  }

  #tellFailure(text: string): void {
    this.#failure = text;
    this.sdkInstance.services.toast.error(text);
  }

  /** With another file the host has mended what he was told of. */
  #startedRendering(): void {
    const { toast, checkSourceAdaptSize } = this.sdkInstance.services;
    if (this.#failure) toast.close(this.#failure);
    this.#failure = undefined;
    checkSourceAdaptSize(this);
  }

  #tellPosition(): void {
    if (this.type !== SourceType.VLC_VIDEO) return;
    this.SetMediaPosCallBack(
      (text: string) => {
        MediaEventBus.emit("EVENT_SET_MEDIA_POS_CALLBACK", {
          uuid: this.uuid,
          settings: this.settings,
          data: safeJsonParse(text),
        });
      },
      { key: SET_MEDIA_POS_CALL_BACK_GLOBAL },
    );
  }

  setExtraInfo(info: unknown): void {
    this.extraInfo = info;
  }

  /** `fromSelf`: the same source once more instead of a copy of it. */
  duplicateSource(flag: boolean, fromSelf = false): NativeSource | undefined {
    return this.bridge.DuplicateSource(flag, fromSelf);
  }

  SetMediaPosCallBack(callback: Callback, options?: CallbackOptions): void {
    this.bridge.SetMediaPosCallBack(callback, options);
  }

  SetMediaStateCallBack(callback: Callback, options?: CallbackOptions): void {
    this.bridge.SetMediaStateCallBack(callback, options);
  }

  UnsetMediaCallBack(...args: Parameters<SourceBridge["UnsetMediaCallBack"]>): void {
    this.bridge.UnsetMediaCallBack(...args);
  }

  SetMobileCameraCallBack(callback: Callback, options?: CallbackOptions): void {
    this.bridge.SetMobileCameraCallBack(callback, options);
  }

  setCameraConnectCallBack(callback: Callback, options?: CallbackOptions): void {
    this.bridge.SetCameraConnectCallBack(callback, options);
  }

  setInputCameraConnectCallBack(callback: Callback): void {
    this.bridge.SetInputCameraConnectCallBack(callback);
  }

  setVisible(visible: boolean): void {
    this.#timed("visible", () => this.bridge.setVisible(visible));
  }

  setLocked(locked: boolean): void {
    this.#timed("lock", () => this.bridge.setLocked(locked));
  }

  #timed(what: "visible" | "lock", change: () => void): void {
    const start = performance.now();
    change();
    const time = performance.now() - start;
    const { services } = this.sdkInstance;
    if (this.type !== SourceType.GROUP)
      services.logOperation({ eventKey: `source_handle/${what}`, time });
    else {
      const taskCount = this.childSource.length;
      services.logOperation({ eventKey: `source_handle/g_${what}`, time, taskCount });
    }
  }

  setUneditable(uneditable: boolean): void {
    this.bridge.SetUneditable(uneditable);
  }

  getIsMissingFile(): boolean {
    this.missingFile = isSameString(this.bridge.IsMissing(), true);
    return this.missingFile;
  }

  /** In director mode: on the air at once. */
  executeTransition(): void {
    this.bridge.Transition();
  }

  RefreshDevice(): void {
    this.bridge.RefreshDevice();
  }

  getSize(): { width: number; height: number } {
    return { width: this.bridge.GetWidth() ?? 0, height: this.bridge.GetHeigh() ?? 0 };
  }

  getOrder(): number | undefined {
    return this.bridge.Order();
  }

  setOrder(order: number): void {
    this.bridge.SetOrder(order);
  }

  setSelected(selected: boolean): void {
    this.bridge.setSelected(selected);
  }

  setName(name: string): void {
    this.bridge.setName(name);
  }

  getSourceProperty(): string | undefined {
    return this.bridge.GetSourceProperty();
  }

  getSettings(): string | undefined {
    return this.bridge.GetSettings();
  }

  get settings(): Readonly<Record<string, unknown>> {
    return this.record?.settings ?? {};
  }

  /** How much of its film is made playable, from 0 to 1, while that is going on. */
  get filmShare(): number | undefined {
    const { filmsInWork } = running();
    const film = this.record && filesOf(this.record).find((path) => path in filmsInWork);
    return film === undefined ? undefined : filmsInWork[film];
  }

  /** Its film is over and has gone from the picture. */
  get isCleared(): boolean {
    return running().sources[this.uuid]?.isCleared ?? false;
  }

  /** Of what it shows now; nothing until its first picture. */
  get pictureSize(): { readonly width: number; readonly height: number } | undefined {
    const { width = 0, height = 0 } = running().sources[this.uuid] ?? {};
    return width > 0 ? { width, height } : undefined;
  }

  /** JSON text of the settings to change; the others stay. */
  setSettings(json: string) {
    return this.bridge.SetSettings(json);
  }

  /** A setting that is 0, false or empty is read from its property. */
  getPropertyAndSettingValueByName(name: string): unknown {
    return this.settings[name] || this.#property(name)?.value;
  }

  /** The text of what is chosen. */
  getComboListPropertyValueByName(name: string): string | undefined {
    const value = this.getPropertyAndSettingValueByName(name);
    if (!value) return undefined;
    const choices = this.#property(name)?.combo_list;
    return choices?.find((choice) => isSameString(choice.value, value))?.name;
  }

  /** What a list among its properties offers. */
  choicesOf(name: string): readonly PropertyChoice[] {
    const property = this.#property(name);
    return property ? choicesOf(property, isCameraType(this.type)) : [];
  }

  #property(name: string): Property | undefined {
    const properties = safeJsonParse(this.getSourceProperty()) as Property[] | undefined;
    return properties?.find((property) => isSameString(property.name, name));
  }

  onPropertyButtonClick(name: string): void {
    this.bridge.onPropertyButtonClick(name);
  }

  onSelectionChange(listener: SelectionListener): void {
    this.selectionCallback.push(listener);
  }

  onImageChange(listener: ImageListener): void {
    this.imageCallback.push(listener);
  }

  createFilter(type: string, name: string): Filter {
    const filter = new Filter(this.sdkInstance, type, name);
    this.bridge.AddFilter(filter.bridge);
    return filter;
  }

  removeFilter(name: string): void {
    this.#dropFilter((filter) => filter.name === name);
  }

  removeFilterByType(type: string): void {
    this.#dropFilter((filter) => filter.type === type);
  }

  #dropFilter(isMeant: (filter: Filter) => boolean): void {
    const filter = this.filters.find(isMeant);
    if (!filter) return;
    this.bridge.RemoveFilter(filter.bridge);
    filter.Release();
  }

  /** Before it goes. Its editor goes with it. */
  preDestoryHandle(): void {
    if (this.type === SourceType.CAMERA) {
      const editor = { type: WindowType.SOURCE_EDIT, args: { sourceId: this.id } };
      shell.post(IpcChannel.CLOSE_WINDOW, editor);
      localStore.deleteList([StoreKey.EFFECT_MATERIAL_PATH, StoreKey.INTERACT_MATERIAL_PATH]);
    }
    for (const hook of this.getLifeCycleHook("preDestory") ?? []) hook(this);
  }

  /** Whether it is kept for the next start. */
  shouldSaveToCache(saved: boolean): void {
    this.bridge.SetLocalSaved(saved);
  }

  getLocalSaved(): boolean | undefined {
    return this.bridge.GetLocalSaved();
  }

  setScalFilterType(type: number): void {
    rendererLogger.info("[StreamSdk]setScalFilterType", type);
    this.bridge.SetScalFilter(type);
  }

  setDeInterlaceMode(mode: number): void {
    rendererLogger.info("[StreamSdk]setDeInterlaceMode", mode);
    this.bridge.SetDeInterlaceMode(mode);
  }

  setDeInterlaceFieldOrder(order: number): void {
    rendererLogger.info("[StreamSdk]setDeInterlaceFieldOrder", order);
    this.bridge.SetDeInterlaceFieldOrder(order);
  }

  MediaNext(): void {
    this.bridge.MediaNext();
  }

  MediaPrevious(): void {
    this.bridge.MediaPrevious();
  }

  MediaRestart(): void {
    this.bridge.MediaRestart();
  }

  MediaPlay(): void {
    this.bridge.MediaPlay();
  }

  MediaPause(): void {
    this.bridge.MediaPause();
  }

  MediaStop(): void {
    this.bridge.MediaStop();
  }

  /** In milliseconds. */
  MediaSetTime(time: number): void {
    this.bridge.MediaSetTime(time);
  }

  MediaGetState() {
    return this.bridge.MediaGetState();
  }

  setMonitoringType(type: MonitoringType): void {
    this.bridge.SetMonitoringType(type);
  }

  getSourceFps() {
    return this.bridge.GetSourceFps();
  }

  /** Records what the source itself shows. */
  startRecord(type: number, json: string, callback: Callback, options?: CallbackOptions): void {
    this.bridge.StartRecord(type, json, callback, options);
  }

  startDetect(): void {
    this.bridge.StartDetect();
  }

  stopDetect(): void {
    this.bridge.StopDetect();
  }
}
