import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { Property } from "#platform/media/client/property.ts";
import { flag, list, maybe, number, record, text } from "#windows/contract.ts";

/** A filter of a source, as the workbench hands it to windows. */
export interface FilterRecord {
  readonly id: string;
  readonly name: string;
  readonly type: string;
  readonly visible: boolean;
  readonly setting: Readonly<Record<string, unknown>>;
  readonly property: readonly Property[];
}

/** What every window says that changes a source's filters. */
export const filterChanges = {
  [IpcChannel.EVENT_FILTER_ACTION]: {
    sourceId: text,
    /** Named by its name; of its settings only what has changed. */
    filter: record<Partial<FilterRecord>>(),
    /** A `FilterListAction`. */
    action: number,
    /** The window wants to hear the settings that the engine has then. */
    needCallback: maybe(flag),
    /** The filter's own settings stay: these hold only as long as the window is open. */
    isMeanwhile: maybe(flag),
  },
} as const;

/** A window that wanted to hear them hears the settings that the engine has now. */
export const filterAnswer = {
  [IpcChannel.EVENT_UPDATE_FILTER_SETTING]: {
    filterId: text,
    newSetting: maybe(text),
    newProperty: maybe(text),
  },
} as const;

export const shownFilters = {
  [WindowEvent.EVENT_UPDATE_FILTER_CONFIG]: { sourceId: text, filters: list<FilterRecord>() },
} as const;
