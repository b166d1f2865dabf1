import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";
import { NativeScene, type SourceEntry } from "#platform/media/client/nativeScene.ts";
import { NativeSource } from "#platform/media/client/nativeSource.ts";

/** The programme as a page builds its own model from it. */
export interface SceneCache {
  readonly sceneCache: readonly {
    readonly scene: NativeScene;
    readonly scene_source_list: readonly SourceEntry[];
  }[];
  /** Place of the scene that is current. */
  readonly currentIndex: number;
  /** The default microphone and the desktop's sound, which belong to no scene. */
  readonly sourceCache: readonly {
    readonly source: NativeSource;
    readonly source_filter_list: readonly NativeFilter[];
  }[];
}

export function sceneCacheOf(connection: Connection): SceneCache {
  const { scenes, sources, currentScene } = connection.mirror.state.programme;
  const ofHost = scenes.filter((scene) => !scene.internal);
  return {
    currentIndex: ofHost.findIndex(({ uuid }) => uuid === currentScene),
    sceneCache: ofHost.map(({ uuid }) => {
      const scene = new NativeScene(connection, uuid);
      return { scene, scene_source_list: scene.GetSourceList() };
    }),
    sourceCache: Object.values(sources)
      .filter((source) => source.isDefaultDevice)
      .map(({ uuid }) => {
        const source = new NativeSource(connection, uuid);
        return { source, source_filter_list: source.Filters() };
      }),
  };
}
