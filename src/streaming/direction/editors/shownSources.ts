import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { isCameraType, isSource } from "#common/sourceKinds.ts";
import { textOf } from "#common/text.ts";
import { getGreenScreenWindowData } from "#streaming/direction/greenScreen/greenScreen.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { shownIn } from "#streaming/state/shownInWindows.ts";
import { soundRecordOf } from "#streaming/state/soundRecord.ts";
import { ofSource } from "#streaming/state/sourceOf.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

function soundOf({ type, uuid }: Source): SoundRecord | undefined {
  if (!isSource(type, "soundInEditor")) return undefined;
  const control = startedEngine().volControls.find(({ sourceUuid }) => sourceUuid === uuid);
  return control && soundRecordOf(control);
}

/** JSON text. A camera that stands upright gives its picture upright, whatever it was asked for. */
export function settingsOf(source: Source): string {
  const { settings, type, pictureSize } = source;
  if (!isCameraType(type) || !pictureSize) return JSON.stringify(settings);
  const { width, height } = pictureSize;
  const wished = textOf(source.getPropertyAndSettingValueByName("resolution"));
  const [wide = 0, high = 0] = wished.split("x").map(Number);
  const isTurned = width < height !== wide < high;
  return JSON.stringify(isTurned ? { ...settings, resolution: `${width}x${height}` } : settings);
}

/** An editor is headed by where its source stands and what it is called now. */
export const titleOf = (scene: string | undefined, source: string): string =>
  [scene, source].flatMap((part) => (part ? [`-${part}`] : [])).join("");

const shownFilters = ofSource(({ id: sourceId, filters }) => ({
  sourceId,
  filters: filters.map((filter) => filter.toJs()),
}));

/** The windows in which sources are edited. */
export const shownSources = [
  ...shownIn(filterEditor, { [WindowEvent.EVENT_UPDATE_FILTER_CONFIG]: shownFilters }),
  ...shownIn(sourceEdit, {
    [WindowEvent.EVENT_UPDATE_FILTER_CONFIG]: shownFilters,
    [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: ofSource(getGreenScreenWindowData),
    [IpcChannel.EVENT_UPDATE_SOURCE_SETTING]: ofSource((source) => ({
      sourceId: source.id,
      volControl: soundOf(source),
      newSetting: settingsOf(source),
      newProperty: source.properties,
      titleName: titleOf(source.scene?.name, source.name),
    })),
  }),
];
