import { makeAutoObservable } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { SceneDownloadState, SceneFileSyncState } from "#renderer/base/tables/sceneSync.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { onAir } from "#streaming/state/onAir.ts";

/** A scene kept at the service, as the list of them shows it. */
export interface CloudScene {
  readonly id: string;
  readonly type: unknown;
  readonly name: string;
  readonly gmtCreate: unknown;
  readonly gmtModified: unknown;
  readonly rule: CloudSceneRule;
}

/** Until the scene itself has been read there are only the counts and the state. */
export interface CloudSceneRule {
  readonly id?: string | number;
  readonly sourceList?: readonly object[];
  readonly sourceCount: number;
  /** Files that have to be fetched. */
  readonly downloadCount: number;
  readonly loadedFileList: readonly string[];
  readonly synchronState: SceneDownloadState;
  readonly filesMap?: Readonly<Record<string, string>>;
  readonly localFileMap?: readonly { readonly id: string; readonly locaFilePath: string }[];
}

export const UNREAD_RULE: CloudSceneRule = {
  sourceCount: 0,
  downloadCount: 0,
  loadedFileList: [],
  synchronState: SceneDownloadState.NORMAL,
};

/** A scene on its way to the service. */
export interface UploadInfo {
  readonly sceneDsl:
    | { readonly name: string; readonly names: ReadonlyMap<string, string> }
    | undefined;
  readonly uploadState: SceneFileSyncState;
  readonly fileList: readonly { readonly id: string }[];
  readonly successIdList: readonly string[];
  readonly otherErrorIdList: readonly string[];
  readonly failIdList: readonly string[];
  readonly uploadSourceCount: number;
}

const NO_UPLOAD: UploadInfo = {
  sceneDsl: undefined,
  uploadState: SceneFileSyncState.NORMAL,
  fileList: [],
  successIdList: [],
  otherErrorIdList: [],
  failIdList: [],
  uploadSourceCount: 0,
};

const LISTS = {
  success: "successIdList",
  fail: "failIdList",
  otherfail: "otherErrorIdList",
} as const;

/** In kilobytes. */
const LARGEST_FILE = 204_800;

/** Scenes kept at the service: which there are, and what is on its way. */
export class StreamSynchronStore {
  enableSyncScene = false;
  uploadDialogShow = false;
  readonly uploadFileMaxSizeKb =
    Number(localStore.get(StoreKey.SYNCHRON_SCENE_FILE_MAX_SIZE)) || LARGEST_FILE;
  uploadSceneName = "";
  uploadInfo = NO_UPLOAD;
  /** A download has ended while its dialog was closed. */
  downLoadingRedPoint = false;
  synchronDialogShow = false;
  synchronFilePathDialogShow = false;
  /** A scene is being taken over: the window waits. */
  synchronLoading = false;
  cloudsSceneList: readonly CloudScene[] = [];
  targetLocalPath = localStore.get(StoreKey.LOCAL_SAVE_SCENE_RESOURCE_PATH) ?? "";

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isDownLoading(): boolean {
    return this.cloudsSceneList.some(
      ({ rule }) => rule.synchronState === SceneDownloadState.IS_DOWNLOAD,
    );
  }

  checkIsdownLoadScene(): boolean {
    return this.isDownLoading;
  }

  resetEnableSyncScene(): void {
    const { UNABLE_SYNCHRON_SCENE } = StoreKey;
    this.enableSyncScene =
      localStore.has(UNABLE_SYNCHRON_SCENE) && !localStore.isOn(UNABLE_SYNCHRON_SCENE);
  }

  changeTargetLocalPath(path: string): void {
    if (!path) return;
    localStore.set(StoreKey.LOCAL_SAVE_SCENE_RESOURCE_PATH, path);
    this.targetLocalPath = path;
  }

  changeUploadDialog(show: boolean, sceneName = ""): void {
    if (show && !sceneName) {
      toast.error("场次错误,场景id不能为空");
      return;
    }
    if (show) this.uploadSceneName = sceneName;
    else this.resetSynchronData();
    this.uploadDialogShow = show;
  }

  changeSynchronDialog(show: boolean): void {
    this.synchronDialogShow = show;
    if (show) this.changeDownRedPoint(false);
  }

  changeDownRedPoint(on: boolean): void {
    this.downLoadingRedPoint = on && !this.synchronDialogShow;
  }

  resetSynchronData(): void {
    this.uploadSceneName = "";
    this.uploadInfo = NO_UPLOAD;
  }

  /** What has become of one source's file; without an id only the state is worked out anew. */
  changeUploadList(kind: keyof typeof LISTS, id?: string): void {
    const list = LISTS[kind];
    const before = this.uploadInfo;
    const ids = id === undefined ? before[list] : [...new Set([...before[list], id])];
    const next = { ...before, [list]: ids };
    const done = next.successIdList.length + next.failIdList.length;
    const isClean = next.failIdList.length + next.otherErrorIdList.length === 0;
    const ended = isClean ? SceneFileSyncState.SUCCESS : SceneFileSyncState.FAIL;
    const uploadState = done === next.fileList.length ? ended : SceneFileSyncState.RUNNING;
    this.uploadInfo = { ...next, uploadState };
  }

  changeRule(id: string, changes: Partial<CloudSceneRule>): void {
    this.cloudsSceneList = this.cloudsSceneList.map((scene) =>
      scene.id === id ? { ...scene, rule: { ...scene.rule, ...changes } } : scene,
    );
  }

  /** Scenes are not moved about while he wants to be seen. */
  checkIsStreaming(): boolean {
    return onAir.isWanted;
  }
}

/** The window has one. */
export const streamSynchronStore = new StreamSynchronStore();
