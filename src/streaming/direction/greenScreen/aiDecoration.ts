import { BACKGROUND_BLUR_FILTER } from "#common/filters.ts";
import { isImageFile, isMediaFile } from "#common/media.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import { SceneOrderMove, TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { aiDecorationStore } from "#streaming/direction/greenScreen/aiDecorationStore.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { addOwnSource, webPicture } from "#streaming/direction/newSources/addSources.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const NAME = "AI背景图片";
/** By then the new background covers the old one. */
const OLD_GOES_AFTER = 1000;

/**
 * A background behind the camera of the current scene; the same one again changes nothing. Without a
 * camera there is nobody whose room it could be.
 */
export function updateAiDecorateBackground(info: RoomPicture): boolean {
  const { streaming } = rootStore();
  const scene = startedEngine().getCurrentScene();
  const camera =
    scene?.findSourceById(aiDecorationStore.aiDecorateSourceId ?? "") ??
    streaming.getCurrentDefaultCamera();
  if (!scene || !camera || !info.url) return false;
  const old = backgroundsIn(scene);
  const isLastHere = old.some(({ id }) => id === aiDecorationStore.aiDecorateBgSourceId);
  if (isLastHere && info.url === aiDecorationStore.aiDecorateBgInfo?.url) return false;
  const background = addBackground(info.url);
  scene.moveOrder({
    activeSource: background,
    overSource: camera,
    isTop: false,
    orderP: SceneOrderMove.ORDER_MOVE_DOWN,
  });
  aiDecorationStore.setAIDecorateSourceId(camera.id);
  aiDecorationStore.setAIDecorateBgInfo(info);
  aiDecorationStore.setAIDecorateBgSourceId(background.id);
  localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME, background.name);
  streaming.displayPreview?.setSourceTransformType(background, TransformAction.STRETCH_SCREEN);
  background.createFilter(BACKGROUND_BLUR_FILTER, "绿幕滤镜");
  setTimeout(() => old.forEach(removeSourceFromScene), OLD_GOES_AFTER);
  return true;
}

/** The player of films cannot open a picture, and what it cannot open is not shown. */
function addBackground(url: string) {
  const path = url.replace(/[?#].*/, "");
  const isFilm = isMediaFile(path) && !isImageFile(path);
  if (!isFilm) return addOwnSource(SourceType.IMAGE, NAME, webPicture(url));
  return addOwnSource(SourceType.MEDIA, NAME, {
    is_local_file: false,
    input: url,
    is_url_file_replay: false,
    is_chroma_background: true,
    restart_on_activate: false,
  });
}

/** From every scene that the host has decorated. */
export function removeAiBackground(): void {
  startedEngine().scenes.flatMap(backgroundsIn).forEach(removeSourceFromScene);
  localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME, "");
  aiDecorationStore.setAIDecorateBgSourceId(undefined);
}

/** After a restart, and in a copied scene, they are known by their name only. */
function backgroundsIn(scene: Scene): Source[] {
  const { aiDecorateBgSourceId } = aiDecorationStore;
  const kept = localStore.get(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME);
  return scene
    .getSourceListFlat()
    .filter(({ id, name }) => id === aiDecorateBgSourceId || (kept && name === kept));
}
