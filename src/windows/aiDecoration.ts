import { IpcChannel } from "#common/ipcChannel.ts";
import type { RoomPicture } from "#common/roomPicture.ts";
import { WindowType } from "#common/windowType.ts";
import { flag, list, maybe, record, value, whole, type WindowContract } from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";

/** AI decoration on or off (stored in AI_DECORATE_BACKGROUND_STATUS). */
export const AiDecorateStatus = {
  OPEN: "open",
  CLOSE: "close",
} as const;
export type AiDecorateStatus = (typeof AiDecorateStatus)[keyof typeof AiDecorateStatus];

/**
 * How AI decoration follows the service's updates (stored in AI_DECORATE_TRIGGER_TYPE; updates are
 * ignored for HAND_MOVE).
 */
export const AiDecorateTriggerType = {
  MARK_AUTO: "markAuto",
  HAND_MOVE: "handMove",
} as const;
export type AiDecorateTriggerType =
  (typeof AiDecorateTriggerType)[keyof typeof AiDecorateTriggerType];

/** The room behind the host, made to suit the live. */
export const aiDecoration = {
  type: WindowType.AI_DECORATE,
  opened: {},
  says: {
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]: { status: value<AiDecorateStatus>() },
    /** The first one is shown. */
    [IpcChannel.EVENT_AI_DECORATE_BG]: { sourceInfo: list<RoomPicture>() },
    /** Those that were made for goods: each is shown while its goods are explained. */
    [IpcChannel.EVENT_AI_DECORATE_BG_LIST]: whole<readonly RoomPicture[]>(),
    /** The card for goods: shown now, or each time that goods are explained; null: none. */
    CHOOSE_CARD: { card: value<RoomPicture | null>(), isNow: flag },
    ...notices.says,
  },
  shows: {
    /** The room behind the host now, if any: his own choice, or his goods'. */
    [IpcChannel.EVENT_AI_DECORATE_BG]: { sourceInfo: list<RoomPicture>() },
  },
  hears: {
    /** Open, with the card that was chosen; or closed: there is nobody in the scene whose room could be decorated. */
    [IpcChannel.EVENT_AI_DECORATE_ENABLE]: {
      status: value<AiDecorateStatus>(),
      card: maybe(record<RoomPicture>()),
    },
  },
} as const satisfies WindowContract;
