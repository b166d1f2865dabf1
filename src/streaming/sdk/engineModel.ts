import { compareShallow, computed, makeObservable, observable, observableRef } from "mobx";

import {
  SourceType,
  AMBIENT_SOUND_SOURCE_NAME,
  BACKGROUND_MUSIC_SOURCE_NAME,
  INVISIBLE_SOURCE_MARK,
} from "#common/sources.ts";
import type { NetworkState } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { isSameString } from "#common/text.ts";
import type { SourceEntry } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import { itemsOf, outputScene } from "#platform/media/programme/programme.ts";
import type { Statistics } from "#platform/media/protocol.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { DEFAULT_OOM_ALERT_THRESHOLD } from "#renderer/base/tables/stream.ts";
import type { StreamSdkInitConfig } from "#streaming/sdk/bridge/startConfiguration.ts";
import { StreamSdkBridge } from "#streaming/sdk/bridge/streamSdkBridge.ts";
import { BridgeOperations } from "#streaming/sdk/bridgeOperations.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { type Filter, releaseLooseFilters } from "#streaming/sdk/models/filter.ts";
import { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { programme, running } from "#streaming/sdk/programme.ts";
import type { StateDetails } from "#streaming/sdk/pushState.ts";
import { nameOfCopy } from "#streaming/sdk/sceneNames.ts";
import type { EngineServices, SceneStore } from "#streaming/sdk/services.ts";

type StatusListener = (
  status: StreamingState,
  before: StreamingState,
  extInfo: string | undefined,
) => void;
type RecorderListener = (state: StreamingState) => void;
type TextListener = (text: string) => void;

/** Figures of the programme and the machine, once a second. */
export type LiveRoomStats = Statistics & { readonly netWorkState?: NetworkState };

/**
 * What the workbench knows of its engine: scenes, sources, displays, how the push stands. Operations work on
 * it, and `StreamSdk` is the whole of both.
 */
export abstract class EngineModel extends BridgeOperations {
  readonly bridge: StreamSdkBridge;
  readonly services: EngineServices;
  readonly isSdkReconnect: boolean;
  readonly cpuName: string;
  readonly version: string;
  /** Milliseconds that the start took. */
  readonly sdkLoadSpendTime: number;
  lastIntervalTime = Date.now();
  /** Limits in megabytes, watched by others. */
  openMemryLimitDetect = false;
  memoryAvailableLimit = 500;
  oomAlertThreshold: number = DEFAULT_OOM_ALERT_THRESHOLD;
  memoryAvailableExitLimit = 200;
  swapMemoryAvailableExitLimit = 200;
  /** A longer frame of the page counts as a stall. */
  stallingTimeLimit = 200;
  streamingPageFpsList: number[] = [];
  readonly volControls = observable.array<VolControl>([], { deep: false });
  readonly #sceneModels = observable.map<string, Scene>(undefined, { deep: false });
  /** Of all sources, by their uuid. */
  readonly filterModels = observable.map<string, Filter>(undefined, { deep: false });
  displayPreview: Display | undefined;
  displayDirectorOutput: Display | undefined;
  /** What was told of it last. Who finds that it goes on after an error sets it back. */
  toldStatus: StreamingState;
  streamingErrorCode: StateDetails["errorcode"];
  readonly streamingStatusChangeCallback = new Set<StatusListener>();
  readonly liveRecorderStatusChangeCallback = new Set<RecorderListener>();
  readonly rtcEventCallback = new Set<TextListener>();
  readonly rtcVideoAlgCallback = new Set<TextListener>();
  pureflowStatus: StreamingState = StreamingState.STREAMING_PURE_STOPED;
  roomStatus: LiveRoomStats | undefined;
  readonly roomStatusChangeCallbacks = new Set<(status: LiveRoomStats) => void>();
  readonly exceptionDetectCallbacks = new Set<(found: object) => void>();
  isInProgramMode = false;
  /** `isKnown`: the service has said so. */
  imageEnhanceConfig = { visible: true, enabled: false, config: "{}", factor: 30, isKnown: false };
  isStartHotStream = false;
  pureflowConfig: Readonly<Record<string, unknown>> = {
    whiteListCpuOfPureFlow: [],
    encodeDroppedRateOfPureFlow: 0,
    checkRtcEncodeDroppedRateTime: 0,
  };
  isVideoSourceExceedLimit = true;

  constructor(config: StreamSdkInitConfig, filterConfig: object, services: EngineServices) {
    super();
    makeObservable(this, {
      scenes: computed({ equals: compareShallow }),
      currentScene: computed,
      streamingStatus: computed,
      pureflowStatus: observableRef,
      roomStatus: observableRef,
    });
    this.services = services;
    this.isSdkReconnect = Boolean(config.isSdkReconnect);
    this.cpuName = config.cpuName ?? "";
    const start = performance.now();
    this.bridge = new StreamSdkBridge(config, filterConfig, services.toast.error);
    this.sdkLoadSpendTime = performance.now() - start;
    this.toldStatus = this.streamingStatus;
    rendererLogger.info("[StreamSdk]初始化nodeovlivesdk耗时", this.sdkLoadSpendTime);
    this.version = this.bridge.GetPackageNodeovlivesdkVersion();
  }

  abstract collectSourceInfoToReport(removed?: Source): unknown;
  /** What a new camera begins with. */
  abstract setUpCamera(camera: Source, type: SourceType | undefined): void;
  /** How the host's stream stands: main keeps that, and what only passes changes nothing about it. */
  get streamingStatus(): StreamingState {
    return running().push;
  }

  // listeners: each call returns what ends the listening

  onStreamingStatusChange(listener: StatusListener): () => void {
    return added(this.streamingStatusChangeCallback, listener);
  }

  onLiveRecorderStatusChange(listener: RecorderListener): () => void {
    return added(this.liveRecorderStatusChangeCallback, listener);
  }

  onRtcEventCallback(listener: TextListener): () => void {
    return added(this.rtcEventCallback, listener);
  }

  onRtcVideoAlgCallback(listener: TextListener): () => void {
    return added(this.rtcVideoAlgCallback, listener);
  }

  onRoomStatusChange(listener: (status: LiveRoomStats) => void): () => void {
    return added(this.roomStatusChangeCallbacks, listener);
  }

  onExceptionDetectCallbacks(listener: (found: object) => void): () => void {
    return added(this.exceptionDetectCallbacks, listener);
  }

  // scenes

  /** The host's own, in the order in which he made them. */
  get scenes(): readonly Scene[] {
    return programme().scenes.flatMap(({ uuid }) => this.#sceneModels.get(uuid) ?? []);
  }

  get currentScene(): Scene | undefined {
    return this.#sceneModels.get(programme().currentScene);
  }

  /** From now on this model stands for its scene. */
  takeScene(scene: Scene): void {
    this.#sceneModels.set(scene.uuid, scene);
  }

  getCurrentScene(): Scene | undefined {
    return this.currentScene;
  }

  setCurrentScene(scene: Scene | undefined): void {
    if (!scene) return;
    const before = this.currentScene;
    if (scene !== before) this.#clearSelection();
    const sounds =
      scene === before
        ? []
        : (before?.getSourceListFlat().filter(({ goesAlong }) => goesAlong) ?? []);
    for (const sound of sounds) scene.takeOver(sound);
    this.bridge.SetCurrentScene(scene.bridge);
    for (const sound of sounds) before?.giveUp(sound);
  }

  /** What the host has selected is always something that he sees. */
  #clearSelection(): void {
    for (const source of this.currentScene?.getSourceListFlat(true) ?? []) {
      if (source.selected) source.setSelected(false);
    }
  }

  setCurrentSceneByIndex(index: number): void {
    this.setCurrentScene(this.scenes[index]);
  }

  findSceneByName(name: string): Scene | undefined {
    return this.scenes.find((scene) => scene.name === name);
  }

  /** Nothing when the name is taken. */
  addScene(scene: Scene): Scene | undefined {
    if (this.findSceneByName(scene.name)) return undefined;
    this.takeScene(scene);
    this.setCurrentScene(scene);
    return scene;
  }

  addSceneByName(name: string): Scene | undefined {
    // looked up first: the engine would keep a scene that is refused here
    return this.findSceneByName(name) ? undefined : this.addScene(new Scene(this, name, true));
  }

  removeScene(scene: Scene): void {
    this.bridge.RemoveScene(scene.bridge);
  }

  /** The last scene stays. */
  removeSceneByName(name: string): void {
    const scene = this.findSceneByName(name);
    if (!scene || this.scenes.length < 2) return;
    if (scene === this.currentScene)
      this.setCurrentScene(this.scenes.find((other) => other !== scene));
    const sources = scene.getSourceListFlat(true);
    for (const source of sources) source.preDestoryHandle();
    this.removeScene(scene);
    for (const source of sources) source.bridge.Release();
    this.#sceneModels.delete(scene.uuid);
    releaseLooseFilters(this);
  }

  /** The copy shows the same sources and becomes the current scene. */
  copyScene(scene: Scene, store: SceneStore): Scene | null {
    this.#clearSelection(); // or it would be copied too
    const names = this.scenes.map(({ name }) => name);
    const copy = scene.copy(nameOfCopy(scene.name, names));
    if (!copy) return null;
    for (const entry of copy.getSourceList()) this.copySource({ copy, s: entry, store });
    this.takeScene(copy);
    this.setCurrentScene(copy);
    return copy;
  }

  copySource(job: { copy: Scene; s: SourceEntry; store: SceneStore }): void {
    const { copy, s: entry, store } = job;
    const source = copy.restoreSourceByNativeInstance(entry.source);
    if (source.name === BACKGROUND_MUSIC_SOURCE_NAME) {
      store.setAudioPlayerSourceId(source.id);
      store.addAudioSourceCallback(source);
    } else if (source.name.includes(AMBIENT_SOUND_SOURCE_NAME)) {
      store.setAudioMaterialPlayerSourceId(source.id);
      store.addAudioMaterialSourceCallback(source);
    }
    for (const member of entry.group_source_list) this.copySource({ copy, s: member, store });
  }

  /** The second stream, without overlays, runs. */
  get isStartPureStream(): boolean {
    return programme().pure !== undefined;
  }

  /** What the viewers see. The caller releases it. */
  getOutputScene(): Scene {
    return new Scene(this, "", true, this.bridge.GetOutputScene());
  }

  copyTransform(from: Scene, to: Scene, source: Source, target?: NativeSource): void {
    this.bridge.CopyTransform(from.bridge, to.bridge, source.bridge, target);
  }

  // sources

  findSourceBySceneUidAndSourceUid(sceneUuid: string, sourceUuid: string): Source | undefined {
    return this.scenes.find(({ uuid }) => uuid === sceneUuid)?.findSourceByUuid(sourceUuid);
  }

  /** An internal source of that name comes before one of the host's. */
  getSourceByName(name: string): Source | undefined {
    const sources = this.currentScene?.getSourceListFlat();
    const internal = `${INVISIBLE_SOURCE_MARK}${name}`;
    return (
      sources?.find((source) => source.name === internal) ??
      sources?.find((source) => source.name === name)
    );
  }

  getSourceByUuid(uuid: string, inAnyScene = false): Source | undefined {
    const scenes = inAnyScene ? this.scenes : [this.currentScene];
    const sources = scenes.flatMap((scene) => scene?.getSourceListFlat() ?? []);
    return sources.find((source) => isSameString(source.uuid, uuid));
  }

  getSceneBySourceUuid(uuid: string): Scene | undefined {
    return this.scenes.findLast((scene) =>
      scene.getSourceListFlat(true).some((source) => isSameString(source.uuid, uuid)),
    );
  }

  /**
   * Out of whichever scene holds it. What is heard in every scene ends for the viewers too, also where they have
   * a picture of their own.
   */
  removeSource(source: Source): void {
    const { name, goesAlong } = source;
    source.scene?.removeSource(source);
    if (goesAlong) this.takeOffAir((each) => each === name);
  }

  getSelectedSource(): Source | undefined {
    return this.currentScene?.getSourceListFlat(true).find((source) => source.selected);
  }

  getSourceById(id: string, inAnyScene = false): Source | undefined {
    if (!id) return undefined;
    const found = this.currentScene?.findSourceById(id);
    if (found || !inAnyScene) return found;
    return this.scenes.flatMap((scene) => scene.findSourceById(id) ?? [])[0];
  }

  getSourcesByType(type: SourceType): Source[] {
    return (this.currentScene?.getSourceListFlat() ?? []).filter((source) => source.type === type);
  }

  /** JSON text: lists by category. */
  getAvailableSourceFilters(source: Source): string | undefined {
    return this.bridge.EnumSourceFilterTypes(source.bridge);
  }

  // director mode

  setProgramMode(on: boolean): void {
    if (!this.currentScene) return;
    this.bridge.SetProgramMode(on);
    this.isInProgramMode = on;
  }

  executeDirectorTransition(transition: { readonly duration: number }): void {
    if (!this.isInProgramMode) return;
    const fixed = transition.duration === 0;
    this.bridge.Transition(JSON.stringify({ ...transition, name: "淡出", fixed }));
  }

  /** In director mode viewers have only what the host has shown them. */
  isSeen({ uuid }: Source): boolean {
    const seen = outputScene(programme());
    return seen !== undefined && itemsOf(seen).some(({ source }) => source === uuid);
  }

  /** Whether viewers see such a source in the picture of their own that they have in director mode. */
  isOnAir(isMeant: (name: string) => boolean): boolean {
    return this.#airSources().some((source) => isMeant(source.Name()));
  }

  /** What the program itself has shown there leaves at once; the host's own stays until he shows the next picture. */
  takeOffAir(isMeant: (name: string, uuid: string) => boolean): void {
    const output = this.getOutputScene();
    for (const source of this.#airSources())
      if (isMeant(source.Name(), source.GetUUID())) output.bridge.nativeIns?.RemoveSource(source);
  }

  #airSources(): readonly NativeSource[] {
    if (!programme().output) return [];
    const entries = this.getOutputScene().getSourceList();
    return entries.flatMap((entry) =>
      [entry, ...entry.group_source_list].map(({ source }) => source),
    );
  }

  setIsVideoSourceExceedLimit(exceeds: boolean): void {
    this.isVideoSourceExceedLimit = exceeds;
  }

  getIsVideoSourceExceedLimit(): boolean {
    return this.isVideoSourceExceedLimit;
  }
}

function added<Listener>(listeners: Set<Listener>, listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
