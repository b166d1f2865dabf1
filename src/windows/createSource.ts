import { IpcChannel, type WindowEvent } from "#common/ipcChannel.ts";
import type { SourceType } from "#common/sources.ts";
import { WindowType } from "#common/windowType.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import { maybe, record, value, type WindowContract } from "#windows/contract.ts";

export interface ChosenFile {
  readonly name: string;
  readonly path: string;
}

/** Everything that can be added to the scene. */
export const createSource = {
  type: WindowType.CREATE_SOURCE,
  opened: {},
  says: {
    [IpcChannel.EVENT_CREATE_SOURCE_ACTION]: {
      event: value<
        | typeof WindowEvent.EVENT_CREATE_SOURCE_BY_TYPE
        | typeof WindowEvent.EVENT_CREATE_MATERIAL_SOURCE
      >(),
      sourceType: maybe(value<SourceType>()),
      /** Of pictures. */
      data: maybe(record<{ readonly files: readonly ChosenFile[] }>()),
      materialEntry: maybe(record<MaterialEntry>()),
      logExtend: maybe(record<{ readonly clickTime: number }>()),
    },
  },
} as const satisfies WindowContract;
