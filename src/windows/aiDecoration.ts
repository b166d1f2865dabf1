import type { AiDecorateStatus } from "#common/filters/aiDecorateStatus.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import {
  flag,
  list,
  maybe,
  number,
  record,
  text,
  value,
  type WindowContract,
} from "#windows/contract.ts";

/** A picture for the room behind the host, or a card over it. */
export interface RoomPicture {
  readonly uniqueKey: string;
  readonly title: string;
  readonly url: string;
}

/** The room behind the host, made to suit the live. */
export const aiDecoration = {
  type: WindowType.AI_DECORATE,
  opened: { parentWindowId: number },
  says: {
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]: { status: value<AiDecorateStatus>() },
    /** The first one is shown. */
    [IpcChannel.EVENT_AI_DECORATE_BG]: { sourceInfo: list<RoomPicture>() },
    /** The card for goods: shown now, or each time that goods are explained; null: none. */
    CHOOSE_CARD: { card: value<RoomPicture | null>(), isNow: flag },
    [IpcChannel.SEND_YQ_LOG]: { info: record<object>(), type: text, needLive: flag },
  },
  hears: {
    /** Open, with the card that was chosen; or closed: there is nobody in the scene whose room could be decorated. */
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]: {
      status: value<AiDecorateStatus>(),
      card: maybe(record<RoomPicture>()),
    },
  },
} as const satisfies WindowContract;
