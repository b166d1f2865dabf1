import { TransformAction } from "#common/sceneEditing.ts";
import type { SourceType } from "#common/sources.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

export interface OnlineMedia {
  type: SourceType;
  name: string;
  url: string;
  /** What it lies upon; on top of everything without one. */
  above?: Source | undefined;
  /** In director mode: viewers have it from another scene already, and once is enough. */
  isOnAir?: boolean;
}

/** A silent video from the web, as large as the picture. The host cannot touch it, and no restart brings it back. */
export function addOnlineMediaSource(wish: OnlineMedia): Source {
  const { type, name, url, above, isOnAir = false } = wish;
  const { streaming } = rootStore();
  const { displayPreview } = streaming;
  const source = addOwnSource(type, name, { muted: true, disable_volcontrol: true });
  if (above)
    startedEngine()
      .getCurrentScene()
      ?.moveOrder({ activeSource: source, overSource: above, isTop: true });
  displayPreview?.setSourceTransformType(source, TransformAction.STRETCH_SCREEN);
  const playing = { is_local_file: false, is_url_file_replay: false, restart_on_activate: false };
  source.change({ ...playing, input: url, online_looping: true, enable_reuse: true });
  if (streaming.isInDirectorMode && !isOnAir) source.executeTransition();
  source.shouldSaveToCache(false);
  source.setLocked(true);
  startedEngine().saveCacheFile();
  return source;
}
