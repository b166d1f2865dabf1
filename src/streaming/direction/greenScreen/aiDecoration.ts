import { BACKGROUND_BLUR_FILTER } from "#common/filters.ts";
import { isImageFile, isMediaFile } from "#common/media.ts";
import { SceneOrderMove, TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { addOwnSource, webPicture } from "#streaming/direction/newSources/addSources.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const NAME = "AI背景图片";
/** By then the new background covers the old one. */
const OLD_GOES_AFTER = 1000;

/** A background behind the decorated camera; the same one again changes nothing. */
export function updateAiDecorateBackground(info: { readonly url?: unknown }): boolean {
  const { streaming } = rootStore();
  const { streamSdk } = streaming;
  const shown = streaming.aiDecorateBgInfo as { url?: unknown } | undefined;
  const old = aiBackground();
  if (!streamSdk || !info.url || (old && info.url === shown?.url)) return false;
  const background = addBackground(info.url);
  if (!background) return false;
  const camera = streamSdk.getSourceById(streaming.aiDecorateSourceId ?? "");
  if (camera)
    streamSdk.getCurrentScene()?.moveOrder({
      activeSource: background,
      overSource: camera,
      isTop: false,
      orderP: SceneOrderMove.ORDER_MOVE_DOWN,
    });
  streaming.setAIDecorateBgInfo(info);
  streaming.setAIDecorateBgSourceId(background.id);
  localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME, background.name);
  streaming.displayPreview?.setSourceTransformType(background, TransformAction.STRETCH_SCREEN);
  background.createFilter(BACKGROUND_BLUR_FILTER, "绿幕滤镜");
  if (old) setTimeout(() => removeSourceFromScene(old), OLD_GOES_AFTER);
  return true;
}

/** The player of films cannot open a picture, and what it cannot open is not shown. */
function addBackground(url: unknown) {
  const path = textOf(url).replace(/[?#].*/, "");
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

export function removeAiBackground(): void {
  const background = aiBackground();
  if (!background) return;
  localStore.set(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME, "");
  removeSourceFromScene(background);
  rootStore().streaming.setAIDecorateBgSourceId(undefined);
}

/** After a restart it is known by its name only. */
function aiBackground() {
  const { streamSdk, aiDecorateBgSourceId } = rootStore().streaming;
  const name = localStore.get<string>(StoreKey.AI_DECORATE_BACKGROUND_SOURCE_NAME);
  return aiDecorateBgSourceId
    ? streamSdk?.getSourceById(aiDecorateBgSourceId)
    : name && streamSdk?.getSourceByName(name);
}
