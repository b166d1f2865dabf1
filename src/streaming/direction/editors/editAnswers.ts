import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { getGreenScreenWindowData } from "#streaming/direction/greenScreen/greenScreen.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { Asker } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { filterEditor } from "#windows/filterEditor.ts";
import type { filterNews } from "#windows/messages/filters.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

/**
 * What the windows in which sources are edited hear after a change. The engine needs a moment to take
 * new settings over, so each answer waits for it.
 */

/** A window that changes filters. */
export type FilterEditor = Asker<{ hears: typeof filterNews }>;

const SETTINGS_AFTER = 200;
const FILTER_AFTER = 1000;
const COPIES_AFTER = 1000;
const COPY_TRIES = 20;

/** Something else than its editor has changed the source: the editor would send back what it still shows. */
export function tellSourceEditor(source: Source): void {
  tellWindow(sourceEdit, IpcChannel.EVENT_UPDATE_SOURCE_SETTING, {
    sourceId: source.id,
    newSetting: source.getSettings(),
    newProperty: source.getSourceProperty(),
  });
}

/** The source as it is now. */
export function sendSourceSettingUpdate(editor: Asker<typeof sourceEdit>, source: Source): void {
  setTimeout(() => {
    editor.tell(IpcChannel.EVENT_UPDATE_SOURCE_SETTING, {
      sourceId: source.id,
      volControl: soundOf(source),
      newSetting: source.getSettings(),
      newProperty: source.getSourceProperty(),
    });
  }, SETTINGS_AFTER);
}

function soundOf({ type, uuid }: Source): SoundRecord | undefined {
  if (type !== SourceType.MEDIA && type !== SourceType.DECKLINK) return undefined;
  const controls = rootStore().streaming.streamSdk?.volControls;
  return controls?.find(({ sourceUuid }) => sourceUuid === uuid)?.toJs();
}

export function sendFilterSettingUpdate(editor: FilterEditor, filter: Filter): void {
  setTimeout(() => {
    editor.tell(IpcChannel.EVENT_UPDATE_FILTER_SETTING, {
      filterId: filter.id,
      newSetting: filter.GetSettings(),
      newProperty: filter.GetProperty(),
    });
  }, FILTER_AFTER);
}

/** To all editors but the one that has made the change, where it was one. */
export function sendFilterConfigUpdate(source: Source, exceptId?: number): void {
  const news = {
    sourceId: source.id,
    filters: source.filters.map((filter) => filter.toJs()),
    greenData: getGreenScreenWindowData(source),
  };
  for (const editor of [filterEditor, sourceEdit])
    tellWindow(editor, WindowEvent.EVENT_UPDATE_FILTER_CONFIG, news, { except: exceptId });
}

/** What each slide show was given last: copies of anything else come too late. */
const newest = new WeakMap<Source, readonly string[]>();

/** Large pictures make a slide show stutter: it gets copies in its own size, once the host is done. */
export function copySlideImagesToSize(source: Source, files: readonly string[]): void {
  newest.set(source, files);
  const isNewest = () => newest.get(source) === files;
  const copy = async (tries: number) => {
    const { width, height } = source.getSize();
    if (!isNewest() || tries === 0) return;
    if (width <= 0 || height <= 0) {
      later(tries - 1); // its pictures are still being read
      return;
    }
    const copies = await shell.call(IpcChannel.EVENT_SLIDER_IMAGE_COPY, {
      width,
      height,
      targets: files,
    });
    if (!isNewest() || !Array.isArray(copies)) return;
    source.setSettings(JSON.stringify({ files: copies.map((value: unknown) => ({ value })) }));
  };
  const later = (tries: number) =>
    setTimeout(() => {
      copy(tries).catch((error: unknown) => rendererLogger.error("[slider]copy", error));
    }, COPIES_AFTER);
  if (files.length > 0) later(COPY_TRIES);
}
