import { TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Plays a local video over the whole current scene; it goes when it has ended, or when the host leaves that scene. */
export function playOnce(path: string, name: string): void {
  const { streaming } = rootStore();
  if (!path) return;
  const source = addSource(startedEngine(), SourceType.MEDIA, name, {
    is_local_file: true,
    local_file: path,
    looping: false,
    clear_on_media_end: true,
    is_url_file_replay: false,
    is_file_eof_callback: true,
  });
  source.endsBy({ played: true });
  if (streaming.isInDirectorMode) source.executeTransition();
  streaming.displayPreview?.setSourceTransformType(source, TransformAction.FIT_SCREEN);
  source.setUneditable(true);
}
