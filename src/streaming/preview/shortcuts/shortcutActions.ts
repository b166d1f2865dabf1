import { NudgeDirection } from "#common/sceneEditing.ts";
import { ShortcutActionId } from "#common/shortcuts.ts";
import { SourceType } from "#common/sources.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import {
  openCommodityListWindow,
  openCommoditySelectWindow,
} from "#streaming/direction/goods/commodityWindows.ts";
import { deleteGroupSource, tryRemoveSource } from "#streaming/direction/layers/removeSource.ts";
import { openCreateSourceWindow } from "#streaming/direction/newSources/addSources.ts";
import { changeScene } from "#streaming/direction/scenes/scenes.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { mayChangePicture } from "#streaming/state/pictureIsThere.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";

type Act = () => void;

const scenes = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const;

/** These go on while the key is held down. */
export const repeatedActions = {
  [ShortcutActionId.moveSourceUp]: nudge(NudgeDirection.MOVE_UP),
  [ShortcutActionId.moveSourceDown]: nudge(NudgeDirection.MOVE_DOWN),
  [ShortcutActionId.moveSourceLeft]: nudge(NudgeDirection.MOVE_LEFT),
  [ShortcutActionId.moveSourceRight]: nudge(NudgeDirection.MOVE_RIGHT),
} as const satisfies Partial<Record<ShortcutActionId, Act>>;

/** How the mouse works on the preview as long as the key is down. */
export const holdActions = {
  [ShortcutActionId.freeCropSwitch]: "freeCropSwitch",
  [ShortcutActionId.freeClampAspectSwitch]: "freeClampAspectSwitch",
  [ShortcutActionId.edgeAdsorbSwitch]: "edgeAdsorbSwitch",
} as const satisfies Partial<Record<ShortcutActionId, keyof Display>>;

const sceneActions = Object.fromEntries(
  scenes.map((number) => [`selectScene${number}`, () => show(number - 1)]),
) as Record<Extract<ShortcutActionId, `selectScene${number}`>, Act>;

/** What every other key does each time that it is pressed. */
export const pressActions: Readonly<
  Record<Exclude<ShortcutActionId, keyof typeof repeatedActions | keyof typeof holdActions>, Act>
> = {
  ...sceneActions,
  [ShortcutActionId.executeDirectorTransition]() {
    const { isInDirectorMode } = rootStore().streaming;
    if (isInDirectorMode && mayChangePicture())
      startedEngine().executeDirectorTransition({ duration: 0 });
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

function show(index: number): void {
  if (!violationStore.allows(ControlledPermission.SCENE_EDIT) || !mayChangePicture()) return;
  const scene = startedEngine().scenes[index];
  if (scene && scene !== startedEngine().getCurrentScene()) changeScene(scene.name);
}

function withSelected(act: (source: Source) => void) {
  return () => {
    const source = startedEngine().getSelectedSource();
    if (source && mayChangePicture()) act(source);
  };
}

function withSlides(act: (slides: Source) => void) {
  return withSelected((source) => {
    if (source.type === SourceType.SLIDERSHOW) act(source);
  });
}

function nudge(direction: NudgeDirection) {
  return withSelected(() => rootStore().streaming.displayPreview?.moveSelectedSource(1, direction));
}
