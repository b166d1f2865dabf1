import type { Stage } from "#platform/media/client/preview/stage.ts";
import { fitted, type Size } from "#platform/media/programme/placement.ts";
import { type Display, type Scene, sceneOf } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { Snapshot } from "#platform/media/protocol.ts";

/** How near the pointer must come to a handle or a line, in page pixels. */
const REACH = 8;
const noPicture: Size = { width: 0, height: 0 };

/** The scene that a display edits: the current one, or the one that it was made for. */
export function editedScene({ programme }: Snapshot, display?: Display): Scene | undefined {
  return sceneOf(programme, display?.scene ?? programme.currentScene);
}

export function stageOf(state: Snapshot, display: Display | undefined): Stage | undefined {
  const scene = editedScene(state, display);
  if (!scene || !display || display.width <= 0 || display.height <= 0) return undefined;
  const { width, height } = streamFormat(state.programme.stream);
  return {
    items: scene.items,
    width,
    height,
    reach: REACH / fitted({ width, height }, display).scale,
    sizeOf: (source) => state.running.sources[source] ?? noPicture,
    isCleared: (source) => state.running.sources[source]?.isCleared ?? false,
  };
}
