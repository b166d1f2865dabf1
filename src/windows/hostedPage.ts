import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { IsvEntityStatus } from "#common/live.ts";
import { WindowType } from "#common/windowType.ts";
import type { PlatformRequest } from "#gateway/protocol/hostedPage.ts";
import {
  flag,
  maybe,
  number,
  record,
  text,
  whole,
  type WindowContract,
} from "#windows/contract.ts";

export interface IsvWish {
  /** An `IsvSource`. */
  readonly source?: unknown;
  readonly entityId?: unknown;
  readonly extra?: unknown;
}

/** A page of the service in a window of ours. Pages open such windows too, with more than this. */
export const hostedPage = {
  type: WindowType.IFRAME_MODAL,
  opened: {
    url: text,
    innerInfo: maybe(record<{ readonly title: string }>()),
    width: maybe(number),
    height: maybe(number),
    /** In the middle of the workbench unless given. */
    "pos-x": maybe(number),
    "pos-y": maybe(number),
    /** The page fills the window and draws its own edges. */
    transparent: maybe(flag),
    disableCustomHeader: maybe(flag),
  },
  says: {
    /** Goods are to be published with a picture of the preview. */
    [IpcChannel.EVENT_LIGHT_PUBLISH]: {},
    /** A card as it is now; `bizType` says of which kind. */
    [IpcChannel.EVENT_MATERIAL_CENTER_DATA]: whole<Readonly<Record<string, unknown>>>(),
    [IpcChannel.EVENT_MARQUEE]: { type: maybe(text), result: record<{ readonly url?: string }>() },
    /** Something that the service's partners have made, such as a game that viewers play. */
    [IpcChannel.START_ISV]: whole<IsvWish>(),
  },
  hears: {
    [IpcChannel.UPDATE_ISV_ENTITY_STATUS]: whole<{
      entityId: unknown;
      status: IsvEntityStatus;
      msg?: string;
    }>(),
    /** The selector of goods tells the list of goods what was chosen. */
    [WindowEvent.EVENT_TRANSFER_POST_MESSAGE]: whole<PlatformRequest>(),
  },
} as const satisfies WindowContract;
