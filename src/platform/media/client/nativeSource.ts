/*
 * Gives a page a handle on one source, and on its layer when a scene is set. Stored state such as
 * name, settings, filters and flags is read from the mirror's programme and changed by operations
 * through mirror.apply, while sizes, frame rates and media state come from what the engine reports
 * as running. Playback, property buttons and camera recording are sent with mirror.tell instead.
 * Flags and order depend on the scene, so two handles with the same uuid can answer differently
 * there and alike elsewhere.
 */
import type { MediaPlayState } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { OrderMove, SceneOrderMove } from "#common/sceneEditing.ts";
import { sourceTypeId } from "#common/sourceKinds.ts";
import { type SourceType, ExitKind } from "#common/sources.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import { type Connection, NativeObject, settingsIn } from "#platform/media/client/nativeObject.ts";
import { keepPlace } from "#platform/media/client/preview/keepPlace.ts";
import { defaultsOf, type Property, withValues } from "#platform/media/client/property.ts";
import { sourceProperties } from "#platform/media/client/sourceProperties.ts";
import { isDesktopChoice } from "#platform/media/programme/desktopChoice.ts";
import {
  type Ending,
  itemOf,
  type ItemFlags,
  sceneOf,
  type Source,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import { noFacts, type SourceFacts } from "#platform/media/programme/running.ts";
import { textSetting } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

/**
 * A source. Its settings and filters are the same in every scene; seen as a layer of one scene it
 * has that scene's flags.
 */
export class NativeSource extends NativeObject {
  /** The scene whose layer this is. */
  scene: Uuid | undefined;

  /**
   * A source from create has no scene yet; NativeScene.AddSource sets it, and puts the old value
   * back if the mirror refuses the layer.
   */
  constructor(connection: Connection, uuid: Uuid, scene?: Uuid) {
    super(connection, uuid);
    this.scene = scene;
  }

  static create(
    connection: Connection,
    type: SourceType,
    name: string,
    settings: string,
  ): NativeSource {
    const uuid = crypto.randomUUID();
    // Text that holds no JSON object still makes a source, with empty settings.
    connection.mirror.apply({
      do: "createSource",
      uuid,
      type,
      name,
      settings: settingsIn(settings),
    });
    return new NativeSource(connection, uuid);
  }

  get #source(): Source | undefined {
    return this.programme.sources[this.uuid];
  }

  /**
   * Falls back to noFacts while nothing is reported for this source, so sizes, rates and media
   * state can be read at any time.
   */
  get #facts(): SourceFacts {
    return this.mirror.state.running.sources[this.uuid] ?? noFacts;
  }

  /**
   * The layer's flags come first. The source's own serve when no scene is set, and also when the
   * scene no longer holds this source.
   */
  get #flags(): ItemFlags | undefined {
    const scene = this.scene === undefined ? undefined : sceneOf(this.programme, this.scene);
    return itemOf(scene, this.uuid) ?? this.#source?.flags;
  }

  /**
   * Chooses the target as #flags does: the layer if the scene holds this source, otherwise the
   * source itself. The two must agree, or a flag just set would not be the one read back.
   */
  #setFlags(flags: Partial<ItemFlags>): void {
    const isLayer =
      this.scene !== undefined &&
      itemOf(sceneOf(this.programme, this.scene), this.uuid) !== undefined;
    this.mirror.apply({
      do: "setFlags",
      source: this.uuid,
      flags,
      ...(isLayer && this.scene !== undefined && { scene: this.scene }),
    });
  }

  InputType(): SourceType | undefined {
    return this.#source?.type;
  }

  /** The text by which reports name its kind. */
  Type(): string {
    return sourceTypeId(this.#source?.type);
  }

  Name(): string {
    return this.#source?.name ?? "";
  }

  SetName(name: string): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { name } });
  }

  /** 0 until its first picture. */
  GetWidth(): number {
    return this.#facts.width;
  }

  GetHeigh(): number {
    return this.#facts.height;
  }

  /** Another picture than the first one fills the place of the one before. */
  KeepPlace(asSeen?: boolean): void {
    keepPlace(this.connection, this.uuid, asSeen);
  }

  GetSourceFps(): { max_fps: number; active_fps: number } {
    return { max_fps: this.#facts.maxFps, active_fps: this.#facts.activeFps };
  }

  GetSettings(): string {
    return JSON.stringify(this.#source?.settings ?? {});
  }

  /** Merges; the engine acts also on values that stay the same. */
  SetSettings(json: string): ExitKind {
    // Unreadable text becomes an empty change, and the result is NORMAL all the same, so it does
    // not tell a caller whether anything was changed.
    this.change(settingsIn(json));
    return ExitKind.NORMAL;
  }

  /** The other settings stay. */
  change(settings: SourceSettingValues): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { settings } });
  }

  GetSourceProperty(): string {
    return JSON.stringify(withValues(this.#properties, this.#source?.settings ?? {}));
  }

  GetDefaultKeyValueSettings(): string {
    return JSON.stringify(defaultsOf(this.#properties));
  }

  /**
   * Builds the property list for the source's type from the devices now known and its current
   * settings. A source that is gone has no type and gives an empty list, which makes both property
   * readers answer without failing.
   */
  get #properties(): readonly Property[] {
    const type = this.#source?.type;
    if (type === undefined) return [];
    const window = textSetting(this.#source?.settings["window"]);
    return sourceProperties(type, {
      ...this.mirror.state.running.devices,
      hidesPointer: !isDesktopChoice(window),
      // Windows and screens are handed over as functions, so the mirror is asked for them when a
      // list is needed, not each time properties are read. The present choice goes along with the
      // question.
      windows: () => this.mirror.ask("windows", window),
      screens: () => this.mirror.ask("screens", textSetting(this.#source?.settings["monitor_id"])),
    });
  }

  ClickPropertyBtn(name: string): void {
    this.mirror.tell("request", { ask: "button", source: this.uuid, name });
  }

  RefreshDevice(): void {
    this.mirror.tell("request", { ask: "refreshDevice", source: this.uuid });
  }

  /** An own copy with the same settings; or this one once more. */
  DuplicateSource(byReference: boolean): NativeSource {
    const source = this.#source;
    // By reference, or when the source is gone, the result is a second handle on the same uuid,
    // without a scene.
    if (byReference || !source) return new NativeSource(this.connection, this.uuid);
    const { type, name } = source;
    // A real copy gets a new uuid but takes over just type, name and settings. Filters, flags and
    // sound are not passed on, and it is in no scene until it is added to one.
    return NativeSource.create(this.connection, type, name, this.GetSettings());
  }

  AddFilter(filter: NativeFilter): void {
    this.mirror.apply({ do: "addFilter", source: this.uuid, filter: filter.uuid });
  }

  RemoveFilter(filter: NativeFilter): void {
    this.mirror.apply({ do: "removeFilter", source: this.uuid, filter: filter.uuid });
  }

  Filters(): NativeFilter[] {
    // New handles are made at each call, so compare filters by uuid and not by identity.
    return (this.#source?.filters ?? []).map((uuid) => new NativeFilter(this.connection, uuid));
  }

  Visible(): boolean {
    return this.#flags?.visible ?? false;
  }

  SetVisible(visible: boolean): void {
    this.#setFlags({ visible });
  }

  Locked(): boolean {
    return this.#flags?.locked ?? false;
  }

  SetLocked(locked: boolean): void {
    this.#setFlags({ locked });
  }

  Uneditable(): boolean {
    return this.#flags?.uneditable ?? false;
  }

  SetUneditable(uneditable: boolean): void {
    this.#setFlags({ uneditable });
  }

  SetSelect(selected: boolean): void {
    this.#setFlags({ selected });
  }

  SetLocalSaved(saved: boolean): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { saved } });
  }

  GetLocalSaved(): boolean {
    return this.#source?.saved ?? false;
  }

  /** It goes by itself then, whatever becomes of this page. */
  SetEnding(ending: Ending): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { ending } });
  }

  IsMissing(): boolean {
    return this.mirror
      .ask("missingFiles")
      .some(({ sources }) => sources.some(({ uuid }) => uuid === this.uuid));
  }

  /** Its place among its neighbours, 0 on top; -1 outside a scene. */
  Order(): number {
    return this.#neighbours.indexOf(this.uuid);
  }

  /**
   * Finds the neighbour now at the wanted place and moves past it. With neighbours A, B, C,
   * SetOrder(0) on C finds C at 2 and moves it up over A; SetOrder(2) on A moves it down past C.
   */
  SetOrder(place: number): void {
    const now = this.Order();
    const over = this.#neighbours[place];
    // A place beyond either end has no neighbour, and the source's own place needs no move. The
    // test for now < 0 matters too: a source outside the list has order -1, and one step down
    // would otherwise ask for place 0 and find a real neighbour.
    if (now < 0 || !over || over === this.uuid) return;
    const isDown = place > now;
    this.#move(over, isDown ? SceneOrderMove.ORDER_MOVE_DOWN : SceneOrderMove.ORDER_MOVE_UP);
  }

  /**
   * Single steps go through SetOrder, so up from the top asks for place -1 and does nothing. Other
   * moves go straight to #move without looking for a neighbour.
   */
  MoveOrder(move: OrderMove): void {
    if (move === OrderMove.ORDER_MOVE_UP) this.SetOrder(this.Order() - 1);
    else if (move === OrderMove.ORDER_MOVE_DOWN) this.SetOrder(this.Order() + 1);
    else this.#move("", move);
  }

  #move(over: Uuid, order: SceneOrderMove): void {
    // Without a scene of its own the handle acts on the current one. #neighbours has the same
    // fallback, and both must keep it so that a place is counted in the scene where the move
    // happens.
    const scene = this.scene ?? this.programme.currentScene;
    this.mirror.apply({ do: "moveItem", scene, source: this.uuid, over, order });
  }

  /**
   * Uuids of the list this source stands in: its group's members if it is in a group, otherwise
   * the scene's top level. For items A, G with members M and N, then B, the order of N is 1 within
   * G, and that of B is 2.
   */
  get #neighbours(): Uuid[] {
    const items = sceneOf(this.programme, this.scene ?? this.programme.currentScene)?.items ?? [];
    const group = items.find(({ members }) => members?.some(({ source }) => source === this.uuid));
    return (group?.members ?? items).map(({ source }) => source);
  }

  SetScalFilter(scaleFilter: number): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { scaleFilter } });
  }

  SetDeInterlaceMode(deinterlaceMode: number): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { deinterlaceMode } });
  }

  SetDeInterlaceFieldOrder(deinterlaceFieldOrder: number): void {
    this.mirror.apply({ do: "setSource", source: this.uuid, change: { deinterlaceFieldOrder } });
  }

  /**
   * This is part of the sound, which NativeVolControl reads and sets under the same uuid.
   */
  SetMonitoringType(monitoring: 0 | 1 | 2): void {
    this.mirror.apply({ do: "setSound", source: this.uuid, sound: { monitoring } });
  }

  /** In director mode: on the air at once. */
  Transition(): void {
    this.mirror.apply({ do: "transitionSource", source: this.uuid });
  }

  MediaPlay(): void {
    this.#control("play");
  }

  MediaPause(): void {
    this.#control("pause");
  }

  MediaStop(): void {
    this.#control("stop");
  }

  MediaRestart(): void {
    this.#control("restart");
  }

  MediaNext(): void {
    this.#control("next");
  }

  MediaPrevious(): void {
    this.#control("previous");
  }

  MediaSetTime(time: number): void {
    this.#control("seek", time);
  }

  MediaGetState(): MediaPlayState {
    return this.#facts.media;
  }

  #control(action: MediaAction, time?: number): void {
    const request = { ask: "media", source: this.uuid, action } as const;
    // Tested against undefined and not for truth, so that a seek to 0 keeps its time.
    this.mirror.tell("request", time === undefined ? request : { ...request, time });
  }

  /**
   * The first argument is taken for the callers' sake and not used, here and in the other callback
   * setters; the key is what the callback is registered by.
   */
  SetSelectCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.SOURCE_SELECTED, key);
  }

  SetMediaStateCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.INPUT_MEDIA, key);
  }

  SetMediaPosCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.INPUT_MEDIA_POS, key);
  }

  SetImageCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.INPUT_IMAGE, key);
  }

  SetCameraConnectCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.CAMERA_CONNECT, key);
  }

  SetMobileCameraCallBack(_: unknown, key: string): void {
    this.#register(NativeCallbackType.MOBILE_CAMERA_CALLBACK, key);
  }

  /** What the camera itself gives, for ten seconds; the callback tells the file. */
  StartRecord(_kind: number, _options: string, _: unknown, key: string): void {
    // Registered before the recording is asked for, so that its report finds the key in place.
    this.#register(NativeCallbackType.VIDEO_RECORD, key);
    this.mirror.tell("recordCamera", this.uuid);
  }

  UnsetMediaCallBack(keys: readonly string[]): void {
    // Removal goes by key alone, so callers pass the same texts they registered with.
    for (const key of keys) this.connection.callbacks.remove(key);
  }

  #register(type: NativeCallbackType, key: string): void {
    this.connection.callbacks.register(type, this.uuid, key);
  }

  Release(): void {
    // This lets go of the source itself and not just of this handle; others with the same uuid,
    // such as those made by reference, are affected too.
    this.mirror.apply({ do: "releaseSource", source: this.uuid });
  }
}
