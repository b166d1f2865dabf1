import { IpcChannel } from "#common/ipcChannel.ts";
import type { SourceType } from "#common/sources.ts";
import { WindowType } from "#common/windowType.ts";
import type { TransformInfo } from "#platform/media/client/preview/transformInfo.ts";
import { flag, maybe, record, text, value, type WindowContract } from "#windows/contract.ts";

/** How the source that is selected in the preview lies, as numbers. */
export const transformEditor = {
  type: WindowType.TRANSFORM_EDITOR,
  opened: {
    sourceId: text,
    sourceType: value<SourceType | undefined>(),
    transformInfo: maybe(record<TransformInfo>()),
  },
  says: {
    [IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM]: {
      sourceId: text,
      /** All values under the names of `TransformInfo`, as JSON text. */
      transformInfo: text,
      /** The engine moves other values too: the window wants to hear them. */
      needUpdate: maybe(flag),
    },
  },
  shows: {
    /** Nothing is selected when the source is missing. */
    [IpcChannel.EVENT_UPDATE_SOURCE_TRANSFORM]: {
      sourceId: maybe(text),
      transformInfo: maybe(record<TransformInfo>()),
    },
  },
} as const satisfies WindowContract;
