import { compareShallow, computed, makeObservable, observable, runInAction } from "mobx";

import type { FilterType, KindOf } from "#common/filterSettings.ts";
import {
  ImageCallbackEvent,
  ImageLoadFailReason,
  MediaPlayState,
  MediaStateEvent,
} from "#common/media.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import {
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  INVISIBLE_SOURCE_MARK,
  SourceType,
} from "#common/sources.ts";
import type { SourceSettings, SourceSettingValues, SourceSetting } from "#common/sourceSettings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, isSameString } from "#common/text.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import type { Property, PropertyChoice } from "#platform/media/client/property.ts";
import { choicesOf } from "#platform/media/client/propertyChoices.ts";
import { type Box, boxOf } from "#platform/media/programme/placement.ts";
import {
  type Item,
  sceneOf,
  type Source as SourceRecord,
} from "#platform/media/programme/programme.ts";
import { filesOf } from "#platform/media/programme/settingValues.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { CallbackOptions } from "#streaming/sdk/bridge/callbackRegistry.ts";
import { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";
import type { Matter } from "#streaming/sdk/matters.ts";
import { modelId } from "#streaming/sdk/modelId.ts";
import { Filter, type FilterOwner } from "#streaming/sdk/models/filter.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { SourceOperations } from "#streaming/sdk/models/sourceOperations.ts";
import { layersOf, programme, running } from "#streaming/sdk/programme.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

interface ImageEvent {
  readonly method: ImageCallbackEvent;
  readonly params?: unknown;
}
type SelectionListener = (selected: boolean) => void;
type ImageListener = (event: ImageEvent) => void;

const SET_MEDIA_POS_CALL_BACK_GLOBAL = "SET_MEDIA_POS_CALL_BACK_GLOBAL";

const PICTURE_TOO_LARGE = "检测到您添加的图片尺寸过大，请调整尺寸后再重试";
const TOO_LARGE: readonly unknown[] = [
  ImageLoadFailReason.SizeOverflow,
  ImageLoadFailReason.MemoryOverflow,
];
const PICTURE_FAILED = "检测到您添加的图片加载失败，请调整后再重试";
const FILM_FAILED = "检测到您添加的视频加载失败，请调整后再重试";

/** What a source needs of the `StreamSdk` that it belongs to. */
export interface SourceOwner extends FilterOwner {
  readonly services: {
    /** Seconds; 0 keeps a toast until it is closed. `about`: the matter that it tells of. */
    readonly toast: {
      info(text: string, seconds?: number, about?: Matter): void;
      error(text: string, seconds?: number, about?: Matter): void;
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

interface NewSource {
  readonly type?: SourceType | undefined;
  readonly name?: string | undefined;
  readonly id?: string | undefined;
  readonly settings?: SourceSettings | undefined;
  /** One that the engine has already. */
  readonly native?: NativeSource;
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
export class Source extends SourceOperations {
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
  private searches = 0;
  /** What the host was told of its file and has not mended yet. */
  #failure: string | undefined;
  /** The host has added it in this run, or given it another file: he is told when that cannot be shown. */
  #isChosen: boolean;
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
    this.id = id ?? modelId("source", this.uuid);
    makeObservable<Source, "record" | "layer" | "described" | "searches">(this, {
      searches: observable,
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
      isLost: computed,
      mediaState: computed,
      described: computed({ equals: compareShallow }),
      properties: computed,
      pictureSize: computed({ equals: compareShallow }),
      filters: computed({ equals: compareShallow }),
      childSource: computed({ equals: compareShallow }),
    });
    if (onImage) this.imageCallback.push(onImage);
    this.#isChosen = type !== undefined;
    if (this.bridge.visible) this.type = this.bridge.InputType();
    // a window that is drawn larger, or another camera, fills the place that the host has given it
    if (isSource(this.type, "host") || isSource(this.type, "screen")) this.bridge.KeepPlace();
    if (isCameraType(type)) streamSdk.setUpCamera(this, type);
    else this.#listenByType(type ?? this.type);
    this.#tellPosition();
    if (onSelection) this.selectionCallback.push(onSelection);
    this.bridge.onSelect((text: string) => this.#takeSelection(text), this.#own);
  }

  static make(streamSdk: SourceOwner, { type, name, id, settings, native }: NewSource): Source {
    const text = settings && JSON.stringify(settings);
    return new Source(streamSdk, type, name, id, undefined, undefined, native, text);
  }

  private get record(): SourceRecord | undefined {
    this.#last = programme().sources[this.uuid] ?? this.#last;
    return this.#last;
  }

  get layer(): Item | undefined {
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

  /** The host's music and his short sounds are heard in whichever scene he shows. */
  get goesAlong(): boolean {
    const { name, uneditable } = this;
    const isMusic = name === BACKGROUND_MUSIC_SOURCE_NAME;
    return uneditable && (isMusic || name.includes(AMBIENT_SOUND_SOURCE_NAME));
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
        this.#onImageEvent(event);
        for (const listener of this.imageCallback) listener(event);
      }, this.#own);
    } else if (type === SourceType.MEDIA) {
      this.bridge.SetMediaStateCallBack((event: { method: MediaStateEvent }) => {
        rendererLogger.info("[StreamSdk]SetMediaStateCallBack", JSON.stringify(event));
        if (!this.#isChosen) return;
        if (event.method === MediaStateEvent.MediaStartRendering) this.#startedRendering();
        else if (event.method === MediaStateEvent.MediaError && !this.uneditable)
          this.#tellFailure(FILM_FAILED);
      }, this.#own);
    }
  }

  #onImageEvent({ method, params }: ImageEvent): void {
    if (method === ImageCallbackEvent.ImageSourceNeedInitLinearAlpha)
      this.change({ linear_alpha: true });
    if (!this.#isChosen) return;
    if (method === ImageCallbackEvent.SourceLoadFailed)
      this.#tellFailure(TOO_LARGE.includes(params) ? PICTURE_TOO_LARGE : PICTURE_FAILED);
    else if (method === ImageCallbackEvent.SourceStartRendering) this.#startedRendering();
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

  getIsMissingFile(): boolean {
    this.missingFile = isSameString(this.bridge.IsMissing(), true);
    return this.missingFile;
  }

  RefreshDevice(): void {
    this.bridge.RefreshDevice();
    runInAction(() => this.searches++);
  }

  getSize(): { width: number; height: number } {
    return { width: this.bridge.GetWidth() ?? 0, height: this.bridge.GetHeigh() ?? 0 };
  }

  /** Another one whenever its properties may be others. Windows and screens are looked for when somebody asks. */
  private get described() {
    return { record: this.record, devices: running().devices, searches: this.searches };
  }

  /** `getSourceProperty` as it is now. */
  get properties(): string {
    return (this.described.record && this.getSourceProperty()) ?? "[]";
  }

  get settings(): SourceSettingValues {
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

  /** A window that is not open, or not known among several; a microphone that is not there. */
  get isLost(): boolean {
    return running().sources[this.uuid]?.isLost ?? false;
  }

  get mediaState(): MediaPlayState {
    return running().sources[this.uuid]?.media ?? MediaPlayState.NONE;
  }

  /** Of what it shows now; nothing until its first picture. */
  get pictureSize(): { readonly width: number; readonly height: number } | undefined {
    const { width = 0, height = 0 } = running().sources[this.uuid] ?? {};
    return width > 0 ? { width, height } : undefined;
  }

  /** Where it lies on the stream's picture; nothing while it has no size. */
  get box(): Box | undefined {
    return this.layer && boxOf(this.layer, () => this.pictureSize ?? { width: 0, height: 0 });
  }

  /** The other settings stay. */
  change(settings: SourceSettings) {
    return this.setSettings(JSON.stringify(settings));
  }

  /** JSON text of the settings to change. */
  setSettings(json: string) {
    const settings = fieldsOf(safeJsonParse(json));
    this.#isChosen ||= this.type !== undefined && filesOf({ type: this.type, settings }).length > 0;
    return this.bridge.SetSettings(json);
  }

  /** A setting that is 0, false or empty is read from its property. */
  getPropertyAndSettingValueByName(name: SourceSetting): unknown {
    return this.settings[name] || this.#property(name)?.value;
  }

  /** The text of what is chosen. */
  getComboListPropertyValueByName(name: SourceSetting): string | undefined {
    const value = this.getPropertyAndSettingValueByName(name);
    if (!value) return undefined;
    const choices = this.#property(name)?.combo_list;
    return choices?.find((choice) => isSameString(choice.value, value))?.name;
  }

  /** What a list among its properties offers. */
  choicesOf(name: SourceSetting): readonly PropertyChoice[] {
    const property = this.#property(name);
    return property ? choicesOf(property, isCameraType(this.type)) : [];
  }

  #property(name: string): Property | undefined {
    const properties = safeJsonParse(this.getSourceProperty()) as Property[] | undefined;
    return properties?.find((property) => isSameString(property.name, name));
  }

  onSelectionChange(listener: SelectionListener): void {
    this.selectionCallback.push(listener);
  }

  onImageChange(listener: ImageListener): void {
    this.imageCallback.push(listener);
  }

  /** Its first one of that kind. */
  filterOf<Type extends FilterType>(type: Type): Filter<Type> | undefined {
    const filter = this.filters.find((each) => each.type === type);
    return filter; // its kind says what can be set
  }

  createFilter<Type extends string>(type: Type, name: string): Filter<KindOf<Type>> {
    const filter = new Filter<KindOf<Type>>(this.sdkInstance, type, name);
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
      closeWindow(sourceEdit, { sourceId: this.id });
      localStore.deleteList([StoreKey.EFFECT_MATERIAL_PATH, StoreKey.INTERACT_MATERIAL_PATH]);
    }
    for (const hook of this.getLifeCycleHook("preDestory") ?? []) hook(this);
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
}
