import { BEAUTY_FILTER, CLUT_FILTER } from "#common/filters.ts";
import { isImageFile as hasImageName, isMediaFile } from "#common/media.ts";
import { TransformAction } from "#common/sceneEditing.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { beautyDefaults } from "#streaming/direction/cameras/beautyDefaults.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { setImageSourceHttpUrl } from "#streaming/direction/localFiles/webCopies.ts";
import { smallerIfTooLarge } from "#streaming/direction/newSources/filmSize.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";
import { createSource } from "#windows/createSource.ts";

/** New sources for the current scene, from whatever the host hands over. */

export interface LocalFile {
  name: string;
  path: string;
  /** Media type, when the file came from a chooser or a drop. */
  type?: string;
}

/** While a live is punished nothing comes into its picture. */
export function mayAddSources(): boolean {
  const may = violationStore.allows(ControlledPermission.SCENE_EDIT);
  if (!may) toast.warning("本场直播已被黑屏处理，暂不能添加元素");
  return may;
}

/** The window in which the host picks a kind of source. */
export function openCreateSourceWindow(): void {
  rendererLogger.info("View_FuncUse_CreateSource");
  recordAnalytics("/orvessalive-ZDV.tianjiayuansu.tianjiayuansuanniu");
  if (mayAddSources()) openWindow(createSource);
}

export const isPictureToAdd = ({ name, path, type = "" }: LocalFile): boolean =>
  path !== "" && (type.startsWith("image/") || hasImageName(name));

export const isFilmToAdd = ({ name, path, type = "" }: LocalFile): boolean =>
  path !== "" && (type.startsWith("video/") || isMediaFile(name));

/** On top of the current scene, playing on and on; nothing of a film that is too large. */
export function addLocalFileSource(file: LocalFile, type: SourceType): Source | undefined {
  const { path, name } = file;
  const making = type === SourceType.MEDIA ? smallerIfTooLarge(path) : undefined;
  if (making) {
    void making.then((smaller) => smaller && addLocalFileSource({ ...file, path: smaller }, type));
    return undefined;
  }
  const source = addSource(startedEngine(), type, name, {
    is_local_file: true,
    input: path,
    file: path,
    local_file: path,
    looping: true,
  });
  selectOnly(source);
  void setImageSourceHttpUrl(source);
  reportAddedSource(startedEngine(), type);
  return source;
}

/** What the host has just added is what he drags next, not what lies beneath. */
export function selectOnly(source: Source): void {
  rootStore().streaming.resetSelected();
  source.setSelected(true);
}

/** Which kinds hosts use. */
export function reportAddedSource(streamSdk: StreamSdk, type: SourceType): void {
  const liveId = localStore.get(StoreKey.CURRENT_LIVE_ID);
  sendTrace(streamSdk, "operation", { user_id: loginId(), live_id: liveId, addSource: type });
}

/** One of the host's own: it has a first place in the picture. */
export function addSource(...wish: Parameters<typeof putOnTop>): Source {
  const source = putOnTop(...wish);
  giveFirstPlace(source);
  return source;
}

function putOnTop(
  streamSdk: StreamSdk,
  type: SourceType,
  name: string,
  settings: SourceSettings,
): Source {
  const source = Source.make(streamSdk, { type, name, settings });
  source.shouldCheckAdaptSize = true;
  if (isCameraType(type)) dress(source);
  streamSdk.getCurrentScene()?.addSource(source);
  return source;
}

/**
 * Before it is shown: a camera that is opened and exchanged at once leaves the picture black meanwhile. One that
 * nothing shows yet; where there is none, the first that works. Gives the source that shows that one already.
 */
export function chooseCamera(source: Source): Source | undefined {
  if (source.settings["video_device_id"]) return undefined;
  const shown = startedEngine()
    .scenes.flatMap((scene) => scene.getSourceListFlat())
    .filter(({ type }) => type === SourceType.CAMERA);
  const shownBy = (device: string) =>
    shown.find(({ settings }) => settings["video_device_id"] === device);
  const devices = source
    .choicesOf("video_device_id")
    .flatMap(({ enable, value }) => (enable ? textOf(value) : []));
  const device = devices.find((each) => !shownBy(each)) ?? devices[0];
  if (device === undefined) return undefined;
  source.change({ video_device_id: device });
  return shownBy(device);
}

/**
 * With the service's looks, the face's over the body's. On the air nobody sees a bare face: there it is what this
 * device has on already, else what the host wears before his other camera, also one of another scene.
 */
function dress(source: Source): void {
  const twin = source.type === SourceType.CAMERA ? chooseCamera(source) : undefined;
  const { meitiShape, meiyanShape } = beautyDefaults();
  source.filterOf(BEAUTY_FILTER)?.adopt({ ...meitiShape, ...meiyanShape });
  if (!onAir.willBeSeen) return;
  const scenes = startedEngine().scenes.toReversed();
  const other = twin ?? meantCamera() ?? scenes.flatMap((scene) => meantCamera(scene) ?? [])[0];
  if (other) takeFilters(source, twin ? other.filters : other.filters.filter(isWorn));
}

const isWorn = ({ type }: Filter) => type === BEAUTY_FILTER || type === CLUT_FILTER;

/** Another one's, as they are set. */
export function takeFilters(source: Source, filters: readonly Filter[]): void {
  for (const { type, name, visible, bridge } of filters) {
    const own = source.filters.find((each) => each.type === type && each.name === name);
    const filter = own ?? source.createFilter(type, name);
    filter.bridge.SetSettings(bridge.GetSettings() ?? "{}");
    filter.SetVisible(visible);
  }
}

/**
 * Pictures as large as the screen allows, words in its middle: it holds from the first picture on, also
 * when that comes while another scene is shown.
 */
export function giveFirstPlace(source: Source): void {
  rootStore().streaming.displayPreview?.setSourceTransformType(
    source,
    isSource(source.type, "words") ? TransformAction.CENTER_SCREEN : TransformAction.FIT_SCREEN,
  );
}

/** One that the program itself fills and places: the host moves it, but has no editor for it. */
export function addOwnSource(
  type: SourceType,
  name: string,
  settings: SourceSettings = {},
): Source {
  const source = putOnTop(startedEngine(), type, name, settings);
  source.shouldCheckAdaptSize = false;
  source.setUneditable(true);
  return source;
}

/** Settings of a picture that comes from the web. */
export const webPicture = (url: string) => ({
  is_local_file: false,
  input: url,
  file: url,
  looping: true,
  clear_on_media_end: false,
  reconnect_delay_sec: 1,
});

export function addMultipleImageSources(files: readonly LocalFile[]): void {
  for (const file of files) if (file.path) addLocalFileSource(file, SourceType.IMAGE);
}
