import { IpcChannel } from "#common/ipcChannel.ts";
import { isCameraType, isSource, labelOf } from "#common/sourceKinds.ts";
import { PropertyType, SourceType } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { openWindow, windowRequest } from "#renderer/base/otherWindows.ts";
import { leaveEdited } from "#streaming/direction/editors/emptySources.ts";
import { settingsOf, titleOf } from "#streaming/direction/editors/shownSources.ts";
import { isTimerSource, timerSourceInfo } from "#streaming/direction/timerPicture/timerSource.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import type { RecordOf } from "#windows/contract.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import type { CapturableWindow, sourceEdit } from "#windows/sourceEdit.ts";

/** The windows in which a source is edited, each opened with all that it shows at first. */

export function openSourceEditWindow(source: Source): void {
  leaveEdited(source);
  tellMain(IpcChannel.OPEN_SOURCE_WINDOW, {
    type: WindowType.SOURCE_EDIT,
    openConfig: windowRequest(WindowType.SOURCE_EDIT, sourceEditData(source)),
  });
}

function sourceEditData(source: Source): RecordOf<(typeof sourceEdit)["opened"]> {
  const { configHandleStore } = rootStore();
  const scene = startedEngine().getCurrentScene();
  const { type, id, uuid, name } = source;
  const property = source.getSourceProperty();
  const control = startedEngine().volControls.find(({ sourceUuid }) => sourceUuid === uuid);
  return {
    sourceId: id,
    sourceType: type,
    sourceUuid: uuid,
    sourceSetting: settingsOf(source),
    sourceProperty: property,
    filters: source.filters.map((filter) => filter.toJs()),
    ...(isSource(type, "soundInEditor") && { volControl: control?.toJs() }),
    ...(type === SourceType.WINDOW_CAPTURE && { windowInfos: parseWindowInfos(property) }),
    ...(isTimerSource(id) && { timerSourceConfig: timerSourceInfo.config }),
    size: { height: isCameraType(type) ? 538 : formHeight(property) },
    name: labelOf(type) || "元素",
    enable1080: isSameString(startedEngine().getStreamSettings()["Enable1080PStream"], true),
    sceneId: scene?.id,
    titleName: titleOf(scene?.name, name),
    meiyanInitConfig: JSON.stringify(configHandleStore.meiyanInitConfig),
    meitiInitConfig: JSON.stringify(configHandleStore.meitiInitConfig),
    sortCameraTabs: JSON.stringify(configHandleStore.sortCameraTabs),
  };
}

/** Its window opens as high as its rows; the page then knows exactly. */
function formHeight(property: string | undefined): number {
  const rows = ((safeJsonParse(property) ?? []) as Property[]).filter(
    ({ name }) => name !== "wininfo_list",
  );
  return Math.min(420, 46 + 48 * rows.length);
}

/** Whether nobody has given it a name of its own yet. */
export function isNamedByType(name: string, type: SourceType | undefined): boolean {
  const label = labelOf(type);
  return label !== "" && name.startsWith(label) && /^\d*$/.test(name.slice(label.length));
}

export function openFilterEditWindow(source: Source): void {
  openWindow(filterEditor, {
    sourceType: source.type,
    sourceId: source.id,
    availableFilters: startedEngine().getAvailableSourceFilters(source),
    filters: source.filters.map((filter) => filter.toJs()),
  });
}

/** Windows of the system itself that nobody wants to show. */
const SYSTEM_WINDOWS = [
  "[StartMenuExperienceHost.exe]",
  "[SearchApp.exe]",
  "[TextInputHost.exe]",
  "[LockApp.exe]",
];

export function parseWindowInfos(text: string | undefined): CapturableWindow[] {
  const properties = (safeJsonParse(text) ?? []) as Property[];
  const windows = properties.find(
    ({ name, property_type }) => name === "window" && property_type === PropertyType.LIST,
  );
  if (!windows || !properties.some(({ name }) => name === "wininfo_list")) return [];
  return (windows.combo_list ?? [])
    .filter(({ name }) => !SYSTEM_WINDOWS.some((system) => name.includes(system)))
    .map(({ name, value }) => ({
      windowName: (name.split(":")[1] ?? name).trim(),
      windowValue: textOf(value),
    }));
}
