import { IpcChannel } from "#common/ipcChannel.ts";
import type { SourceType } from "#common/sources.ts";
import { WindowType } from "#common/windowType.ts";
import { list, maybe, record, text, value, type WindowContract } from "#windows/contract.ts";
import { filterChanges, type FilterRecord, shownFilters } from "#windows/messages/filters.ts";

/** Kinds of filter that a source can have, by the heading under which they stand. */
export type OfferedFilters = Readonly<
  Record<string, readonly { readonly type: string; readonly name: string }[]>
>;

/** All filters of one source. Each source has a window of its own. */
export const filterEditor = {
  type: WindowType.FILTER_EDIT,
  opened: {
    sourceId: text,
    sourceType: value<SourceType | undefined>(),
    /** `OfferedFilters` as JSON text. */
    availableFilters: maybe(text),
    filters: list<FilterRecord>(),
  },
  says: {
    ...filterChanges,
    [IpcChannel.EVENT_CREATE_FILTER]: { sourceId: text, type: text, name: text },
    [IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK]: { sourceId: text, buttonName: text },
  },
  hears: {
    /** The new filter that this window has asked for. */
    [IpcChannel.EVENT_INIT_FILTER_INSTANCE]: { sourceId: text, filter: record<FilterRecord>() },
  },
  shows: shownFilters,
} as const satisfies WindowContract;
