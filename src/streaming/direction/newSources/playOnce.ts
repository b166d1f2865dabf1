import { MediaStateEvent } from "#common/media.ts";
import { TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

const REMOVED_AFTER = 1000;

/** Plays a local video over the whole current scene; it goes when it has ended. */
export function playOnce(path: string, name: string): void {
  const { streaming } = rootStore();
  if (!path) return;
  const source = addSource(startedSdk(), SourceType.MEDIA, name, {
    is_local_file: true,
    local_file: path,
    looping: false,
    clear_on_media_end: true,
    is_url_file_replay: false,
    is_file_eof_callback: true,
  });
  if (streaming.isInDirectorMode) source.executeTransition();
  streaming.displayPreview?.setSourceTransformType(source, TransformAction.FIT_SCREEN);
  source.shouldSaveToCache(false);
  source.setUneditable(true);
  const { MediaStop, MediaEnd, MediaError } = MediaStateEvent;
  const ends: readonly unknown[] = [MediaStop, MediaEnd, MediaError];
  source.SetMediaStateCallBack(({ method }: { method?: string }) => {
    if (!ends.includes(method)) return;
    rendererLogger.info("[createDisposableMediaSource]deleteSource", name);
    setTimeout(() => {
      removeSourceFromScene(source);
      startedSdk().takeOffAir((each) => each === name);
    }, REMOVED_AFTER);
  });
}
