import { IpcChannel } from "#common/ipcChannel.ts";
import { PropertyType, SourceType, SourceTypeLabel } from "#common/sources.ts";
import { nameOf, isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openWindow, windowRequest } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { RecordOf } from "#windows/contract.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import type { CapturableWindow, sourceEdit } from "#windows/sourceEdit.ts";
import { transformEditor } from "#windows/transformEditor.ts";

/** The windows in which a source is edited, each opened with all that it shows at first. */

export function openSourceEditWindow(source: Source): void {
  shell.post(IpcChannel.OPEN_SOURCE_WINDOW, {
    type: WindowType.SOURCE_EDIT,
    openConfig: windowRequest(WindowType.SOURCE_EDIT, sourceEditData(source)),
  });
}

function sourceEditData(source: Source): RecordOf<(typeof sourceEdit)["opened"]> {
  const { streaming, configHandleStore } = rootStore();
  const { streamSdk } = streaming;
  const scene = streamSdk?.getCurrentScene();
  const { type, id, uuid, name } = source;
  const property = source.getSourceProperty();
  const hasSound = type === SourceType.MEDIA || type === SourceType.DECKLINK;
  const control = streamSdk?.volControls.find(({ sourceUuid }) => sourceUuid === uuid);
  return {
    sourceId: id,
    sourceType: type,
    sourceUuid: uuid,
    sourceSetting: source.getSettings(),
    sourceProperty: property,
    filters: source.filters.map((filter) => filter.toJs()),
    ...(hasSound && { volControl: control?.toJs() }),
    ...(type === SourceType.WINDOW_CAPTURE && { windowInfos: parseWindowInfos(property) }),
    ...(id === streaming.timerSourceId && { timerSourceConfig: streaming.timerSourceInfo.config }),
    size: { ...(type === SourceType.CAMERA && { height: 538 }) },
    name: labelOf(type) ?? "元素",
    enable1080: isSameString(streamSdk?.getStreamSettings()["Enable1080PStream"], true),
    sceneId: scene?.id,
    titleName: [scene?.name, name].flatMap((part) => (part ? [`-${part}`] : [])).join(""),
    meiyanInitConfig: JSON.stringify(configHandleStore.meiyanInitConfig),
    meitiInitConfig: JSON.stringify(configHandleStore.meitiInitConfig),
    sortCameraTabs: JSON.stringify(configHandleStore.sortCameraTabs),
  };
}

export function labelOf(type: SourceType | undefined): string | undefined {
  const name = type === undefined ? undefined : nameOf(SourceType, type);
  return name && SourceTypeLabel[name];
}

/** Whether nobody has given it a name of its own yet. */
export function isNamedByType(name: string, type: SourceType | undefined): boolean {
  const label = labelOf(type);
  return label !== undefined && name.startsWith(label) && /^\d*$/.test(name.slice(label.length));
}

export function openFilterEditWindow(source: Source): void {
  openWindow(filterEditor, {
    sourceType: source.type,
    sourceId: source.id,
    availableFilters: rootStore().streaming.streamSdk?.getAvailableSourceFilters(source),
    filters: source.filters.map((filter) => filter.toJs()),
  });
}

export function openTransformEditor(source: Source): void {
  rendererLogger.info("View_FuncUse_TransformEditor");
  const { displayPreview } = rootStore().streaming;
  openWindow(transformEditor, {
    sourceType: source.type,
    sourceId: source.id,
    transformInfo: displayPreview?.getSourceTransformInfo(source),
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
