import {
  AEC_FILTER,
  BACKGROUND_BLUR_FILTER,
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_ENHANCE_FILTER,
  COLOR_KEY_FILTER,
  GREEN_SCREEN_FILTER,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import { audible } from "#platform/media/client/happenings.ts";
import { SPACING_GUIDES } from "#platform/media/client/nativeDisplay.ts";
import { type Connection, settingsIn } from "#platform/media/client/nativeObject.ts";
import { NativeScene } from "#platform/media/client/nativeScene.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import { type SceneCache, sceneCacheOf } from "#platform/media/client/sceneCache.ts";
import { itemOf, itemsOf, outputScene, sceneOf } from "#platform/media/programme/programme.ts";
import { WITHOUT_VIRTUAL_CAMERAS, type MissingFiles } from "#platform/media/protocol.ts";

const pictureFilters = [
  { type: LUT_FILTER, name: "应用LUT" },
  { type: COLOR_KEY_FILTER, name: "色值" },
  { type: CHROMA_KEY_FILTER, name: "色度键" },
  { type: BACKGROUND_BLUR_FILTER, name: "模糊" },
  { type: COLOR_ENHANCE_FILTER, name: "色彩增强" },
];
const cameraFilters = [
  { type: PUHUI_FILTER, name: "画质增强" },
  { type: CLUT_FILTER, name: "通用滤镜" },
  { type: BEAUTY_FILTER, name: "美颜美型" },
  { type: GREEN_SCREEN_FILTER, name: "绿幕" },
];

/** Scenes, director mode, and what is kept for the next start. */
export function sceneOperations(connection: Connection) {
  const { mirror, callbacks } = connection;

  return {
    SetCurrentScene(scene: NativeScene) {
      const isAlready = mirror.state.programme.currentScene === scene.uuid;
      mirror.apply({ do: "setCurrentScene", scene: scene.uuid });
      if (!isAlready) return;
      // a page that has come back hears what the scene sounds like, as after a change of scene
      for (const uuid of audible(mirror.state)) {
        callbacks.deliver({
          type: NativeCallbackType.LISTEN_ACTIVE_VOLUME,
          owner: "",
          info: { uuid },
        });
      }
    },
    GetCurrentScene: () => new NativeScene(connection, mirror.state.programme.currentScene),
    /** Its sources go with it, but for those that another scene shows. */
    RemoveScene({ uuid }: NativeScene) {
      const scene = sceneOf(mirror.state.programme, uuid);
      if (!scene) return;
      const sources = itemsOf(scene).map((item) => item.source);
      mirror.apply(...sources.map((source) => ({ do: "releaseSource", source }) as const), {
        do: "removeScene",
        scene: uuid,
      });
    },
    /** What the viewers see. */
    GetOutputScene: () =>
      new NativeScene(connection, outputScene(mirror.state.programme)?.uuid ?? ""),

    SetProgramMode(on: boolean) {
      mirror.apply(
        on ? { do: "setDirector", on, uuid: crypto.randomUUID() } : { do: "setDirector", on },
      );
    },
    Transition(json: string) {
      const { duration } = settingsIn(json);
      mirror.apply({ do: "transition", duration: Number(duration) || 0 });
    },
    /** A source stands in the second scene as it does in the first. */
    CopyTransform(from: NativeScene, to: NativeScene, source: NativeSource, copy?: NativeSource) {
      const item = itemOf(sceneOf(mirror.state.programme, from.uuid), source.uuid);
      if (!item) return;
      const target = { scene: to.uuid, source: (copy ?? source).uuid };
      mirror.apply({ do: "setTransform", ...target, transform: item.transform });
    },

    /** JSON: lists by category. */
    EnumSourceFilterTypes(source: NativeSource, _type: string): string {
      const type = source.InputType();
      if (isSource(type, "sound")) {
        return JSON.stringify({ 音频: [{ type: AEC_FILTER, name: "音频处理" }] });
      }
      return JSON.stringify({
        效果: pictureFilters,
        ...(isCameraType(type) && { 摄像头: cameraFilters }),
      });
    },

    SaveCacheFile: () => mirror.tell("saveScenes"),
    /**
     * The scenes as main holds them: those of the last run after a start, the running ones for a page
     * that has come back. `withoutVirtualCameras`: the host may not use them at present.
     */
    LoadCacheFile(withoutVirtualCameras: boolean): SceneCache {
      const value = String(withoutVirtualCameras);
      mirror.apply({ do: "setValue", key: WITHOUT_VIRTUAL_CAMERAS, value });
      return sceneCacheOf(connection);
    },
    RestoreCacheFile: () => sceneCacheOf(connection),
    /** JSON: everything that can be heard now. */
    RestoreVolControl: (): string =>
      JSON.stringify([...audible(mirror.state)].map((uuid) => ({ uuid }))),

    GetExternValue: (key: string) => mirror.state.programme.values[key] ?? "",
    SaveExternValue: (key: string, value: string) => mirror.apply({ do: "setValue", key, value }),
    SetDrawSpacingHelper: (on: boolean) =>
      mirror.apply({ do: "setValue", key: SPACING_GUIDES, value: String(on) }),

    DetectMissingFiles: () => mirror.ask("missingFiles"),
    /** A list as `DetectMissingFiles` gives it, with the new paths. */
    BatchUpdateFilePaths(json: string): MissingFiles[] {
      const list = settingsIn(json) as unknown as readonly MissingFiles[];
      for (const { uuid, path } of [...list].flatMap((scene) => scene.sources)) {
        const settings = { file: path, input: path, local_file: path };
        mirror.apply({ do: "setSource", source: uuid, change: { settings } });
      }
      return mirror.ask("missingFiles");
    },
  };
}
