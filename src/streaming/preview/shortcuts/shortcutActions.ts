import { NudgeDirection } from "#common/sceneEditing.ts";
import { ShortcutActionId } from "#common/shortcuts.ts";
import { SourceType } from "#common/sources.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { broadcastSourceTransform } from "#streaming/direction/editors/sourceTransform.ts";
import {
  openCommodityListWindow,
  openCommoditySelectWindow,
} from "#streaming/direction/goods/commodityWindows.ts";
import { deleteGroupSource, tryRemoveSource } from "#streaming/direction/layers/removeSource.ts";
import { openCreateSourceWindow } from "#streaming/direction/newSources/addSources.ts";
import { changeScene } from "#streaming/direction/scenes/scenes.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";

type Actions = Partial<Record<ShortcutActionId, () => void>>;

const scenes = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const;

/** What a key does each time that it is pressed. */
export const pressActions: Actions = {
  ...Object.fromEntries(scenes.map((number) => [`selectScene${number}`, () => show(number - 1)])),
  [ShortcutActionId.executeDirectorTransition]() {
    const { isInDirectorMode, streamSdk } = rootStore().streaming;
    if (isInDirectorMode) streamSdk?.executeDirectorTransition({ duration: 0 });
  },
  [ShortcutActionId.deleteSource]: withSelected((source) => {
    if (source.type === SourceType.GROUP) void deleteGroupSource(source);
    else tryRemoveSource(source);
  }),
  [ShortcutActionId.createSource]: openCreateSourceWindow,
  [ShortcutActionId.openVolControl]: openMixer,
  [ShortcutActionId.openCommodityList]: () => openCommodityListWindow(rootStore().streaming),
  [ShortcutActionId.openCommoditySelector]: () => openCommoditySelectWindow(rootStore().streaming),
  [ShortcutActionId.sliderNext]: withSlides((slides) => slides.MediaNext()),
  [ShortcutActionId.sliderPrev]: withSlides((slides) => slides.MediaPrevious()),
  [ShortcutActionId.sliderRestart]: withSlides((slides) => slides.MediaRestart()),
};

/** These go on while the key is held down. */
export const repeatedActions: Actions = {
  [ShortcutActionId.moveSourceUp]: nudge(NudgeDirection.MOVE_UP),
  [ShortcutActionId.moveSourceDown]: nudge(NudgeDirection.MOVE_DOWN),
  [ShortcutActionId.moveSourceLeft]: nudge(NudgeDirection.MOVE_LEFT),
  [ShortcutActionId.moveSourceRight]: nudge(NudgeDirection.MOVE_RIGHT),
};

/** How the mouse works on the preview as long as the key is down. */
export const holdActions = {
  [ShortcutActionId.freeCropSwitch]: "freeCropSwitch",
  [ShortcutActionId.freeClampAspectSwitch]: "freeClampAspectSwitch",
  [ShortcutActionId.edgeAdsorbSwitch]: "edgeAdsorbSwitch",
} as const satisfies Partial<Record<ShortcutActionId, keyof Display>>;

function show(index: number): void {
  const { streamSdk } = rootStore().streaming;
  const scene = streamSdk?.scenes[index];
  if (!violationStore.allows(ControlledPermission.SCENE_EDIT)) return;
  if (scene && scene !== streamSdk?.getCurrentScene()) changeScene(scene.name);
}

function withSelected(act: (source: Source) => void) {
  return () => {
    const source = rootStore().streaming.streamSdk?.getSelectedSource();
    if (source) act(source);
  };
}

function withSlides(act: (slides: Source) => void) {
  return withSelected((source) => {
    if (source.type === SourceType.SLIDERSHOW) act(source);
  });
}

function nudge(direction: NudgeDirection) {
  return withSelected(() => {
    rootStore().streaming.displayPreview?.moveSelectedSource(1, direction);
    broadcastSourceTransform();
  });
}
