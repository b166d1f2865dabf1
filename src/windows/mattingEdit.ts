import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { flag, maybe, text, value, type WindowContract } from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";
import { greenChanges, type UnmaskRegion } from "#windows/messages/green.ts";

/** The host draws over his camera what its green screen leaves alone. */
export const mattingEdit = {
  type: WindowType.MATTING_EDIT,
  opened: {
    sourceId: text,
    /** The engine's own id, by which it shows the camera. */
    sourceUuid: text,
    /** A list, or its JSON text. */
    unmaskRegions: maybe(value<readonly UnmaskRegion[] | string>()),
    isOpenUnmask: maybe(flag),
  },
  says: {
    [IpcChannel.EVENT_GREEN_ZONE]: greenChanges[IpcChannel.EVENT_GREEN_ZONE],
    [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]:
      greenChanges[IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE],
    ...notices.says,
  },
} as const satisfies WindowContract;
