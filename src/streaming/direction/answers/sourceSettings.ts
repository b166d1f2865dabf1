import { IpcChannel } from "#common/ipcChannel.ts";
import { isCameraType, isSource, labelOf } from "#common/sourceKinds.ts";
import { SourceType, VIDEO_DEVICE_ID_PROPERTY, ExitKind } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { FrameRate } from "#common/streamSettings.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tempFileStore } from "#renderer/base/stores.ts";
import { DEFAULT_VIDEO_DATA_MIN_GAP } from "#renderer/base/tables/stream.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  areSameSlides,
  fileNameOf,
  isNetworkFile,
  pathIn,
  slidesIn,
  withPath,
} from "#streaming/direction/answers/sourceRules.ts";
import { fontList, showText, textSettings } from "#streaming/direction/answers/textSources.ts";
import { checkValidCamera } from "#streaming/direction/cameras/cameraChecks.tsx";
import { isNamedByType } from "#streaming/direction/editors/editWindows.ts";
import { removeIfEmpty, smallerFilms } from "#streaming/direction/editors/emptySources.ts";
import { copySlideImagesToSize } from "#streaming/direction/localFiles/slideCopies.ts";
import {
  separateSourceAudioToOss,
  setImageSourceHttpUrl,
} from "#streaming/direction/localFiles/webCopies.ts";
import { smallerIfTooLarge } from "#streaming/direction/newSources/filmSize.ts";
import { isHeldAt25 } from "#streaming/sdk/heldRate.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

const settingsIn = (text: unknown): Fields => fieldsOf(safeJsonParse(textOf(text)));

/** What the editors of sources change: settings and devices. */
export const sourceSettings = answersTo(sourceEdit, {
  says: {
    [IpcChannel.EVENT_UPDATE_SOURCE_SETTING](changed) {
      const source = sourceOf(changed);
      if (source) change(source, settingsIn(changed.newSetting));
    },

    /** An editor was closed before the host had chosen anything. */
    [IpcChannel.EVENT_DELETE_SOURCE_SETTING](left) {
      const source = sourceOf(left);
      if (source) removeIfEmpty(source);
    },

    [IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK]({ sourceId, buttonName, type }) {
      const source = sourceOf({ sourceId });
      if (!source) return;
      if (type !== undefined) {
        rootStore().streaming.displayPreview?.setSourceTransformType(source, type);
        return;
      }
      if (buttonName === "refresh") source.RefreshDevice();
      else source.onPropertyButtonClick(buttonName);
    },
  },
  asks: {
    GET_FONT_LIST: () => fontList(),
    GET_TEXT_SETTINGS: textSettings,
    CREATE_TEXT_SOURCE: showText,
    SWITCH_FILTER_SHARED_MEMORY(sourceId, filterId, isOn) {
      const filter = sourceOf({ sourceId })?.filters.find(({ id }) => id === filterId);
      if (!filter) return undefined;
      const name = `SHAREDMEMORY##${filter.bridge.GetUUID()}`;
      return { name, res: filter.bridge.SetFilterSharedMemoryEnable(3, isOn, name) };
    },
  },
  meanwhile: { [IpcChannel.EVENT_DELETE_SOURCE_SETTING]: "kept" },
});

function change(source: Source, settings: Fields): void {
  const { type } = source;
  const path = pathIn(settings);
  if (isNetworkFile(path))
    toast.warning(`检测到您当前添加的${labelOf(type)}元素类型为局域网文件，可能会造成卡顿`);
  if (isSource(type, "file")) changeFile(source, settings, path);
  else if (isCameraType(type)) changeCamera(source, settings);
  else if (type === SourceType.SLIDERSHOW) changeSlides(source, settings);
  else source.change(settings);
}

/** The last film that the host has chosen for it, at hand or not. */
const wantedFilms = new WeakMap<Source, string>();

function changeFile(source: Source, settings: Fields, path: string): void {
  const before = textOf(source.getPropertyAndSettingValueByName("file"));
  if (path !== before) wantedFilms.set(source, path);
  const making =
    source.type === SourceType.MEDIA && path !== before ? smallerIfTooLarge(path) : undefined;
  if (making) {
    const taken = making.then((smaller) => {
      const isWanted = wantedFilms.get(source) === path && sourceOf({ sourceId: source.id });
      if (!smaller || !isWanted) return; // the host has not waited for it
      changeFile(source, { ...settings, ...withPath({ file: smaller }) }, smaller);
    });
    smallerFilms.set(source, Promise.all([smallerFilms.get(source), taken]));
    source.change(withPath({ file: before })); // its editor shows the old one again
    return;
  }
  if (path !== before) source.bridge.KeepPlace(true);
  source.change(withPath(settings));
  const name = fileNameOf(path);
  if (name && name !== source.name && isNamedByFile(source, before)) source.setName(name);
  if (!path || path === before) return;
  if (source.type === SourceType.IMAGE) void setImageSourceHttpUrl(source);
  else void separateSourceAudioToOss(source, path);
}

/** Nobody has given it a name of its own yet. */
const isNamedByFile = ({ name, type }: Source, path: string): boolean =>
  isNamedByType(name, type) || name === fileNameOf(path);

function changeCamera(camera: Source, settings: Fields): void {
  const { globalSetting, nodeSdkConfig } = rootStore().streaming;
  const isFast = globalSetting.fpsType === FrameRate.FRAME_60FPS;
  const remoteGap = nodeSdkConfig?.["videoDataMinGap"] ?? DEFAULT_VIDEO_DATA_MIN_GAP;
  const device = settings[VIDEO_DEVICE_ID_PROPERTY];
  const isOther =
    device !== undefined &&
    device !== camera.getPropertyAndSettingValueByName(VIDEO_DEVICE_ID_PROPERTY);
  const outcome = camera.change({
    ...settings,
    video_data_min_gap: isFast ? 60 : remoteGap,
    ...(isHeldAt25(nodeSdkConfig) && { frame_interval: -1 }),
  });
  if (outcome === ExitKind.CRASH)
    toast.error("检测到您的摄像头驱动发生崩溃，请升级摄像头驱动或更换摄像头");
  checkValidCamera(isOther);
}

/** A slide show without pictures hides what lies beneath it for nothing. */
function changeSlides(source: Source, { files, ...settings }: Fields): void {
  const before = slidesIn(source.settings);
  const wanted = files === undefined ? before : slidesIn({ files });
  const copies = fieldsOf(tempFileStore.get(StoreKey.LOCAL_COPY_FILES));
  if (areSameSlides(wanted, before, copies)) {
    source.change(settings);
    return;
  }
  // Where none has gone the pictures keep their copies, and the show goes on with the one that is seen;
  // else their frame may become smaller, and copies have the old one.
  const shown = new Map(
    before.map((path) => [wanted.includes(path) ? path : textOf(copies[path]), path]),
  );
  const isLess = [...shown.keys()].some((path) => !wanted.includes(path));
  const next = wanted.map((path) => ({ value: (!isLess && shown.get(path)) || path }));
  source.change({ ...settings, files: next });
  const isShown = wanted.length > 0;
  if (isShown !== before.length > 0) source.setVisible(isShown);
  copySlideImagesToSize(source, wanted);
}
