import { IpcChannel } from "#common/ipcChannel.ts";
import type { ChosenPeer, LinkMicType, MultiLinkEntry, PkScoreType } from "#common/linkmic.ts";
import { WindowType } from "#common/windowType.ts";
import { maybe, number, record, text, value, type WindowContract } from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";

/** Which seat is to be filled, and in what kind of call. */
const seat = {
  type: maybe(value<LinkMicType | `${LinkMicType}`>()),
  targetIndex: maybe(number),
  entryInfo: maybe(record<MultiLinkEntry>()),
};
const invitation = {
  info: record<ChosenPeer>(),
  targetIndex: number,
  entryInfo: record<MultiLinkEntry>(),
};

/** Other hosts and viewers who can be called. */
export const linkmicList = {
  type: WindowType.LINKMIC_LIST,
  opened: { ...seat, allowRelink: maybe(value<boolean>()) },
  says: {
    [IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT]: {
      type: value<LinkMicType>(),
      info: record<ChosenPeer>(),
      /** How he was found. */
      source: maybe(value<"random" | "search" | "square">()),
      pkType: maybe(value<PkScoreType>()),
      pkTheme: maybe(text),
    },
    [IpcChannel.EVENT_MULTI_LINKMIC_DOCONNECT]: invitation,
    [IpcChannel.EVENT_MULTI_PK_LINKMIC_DOCONNECT]: invitation,
    ...notices.says,
  },
  hears: { [IpcChannel.EVENT_LINKMIC_UPDATE_TARGET_INVITE_INDEX]: seat },
} as const satisfies WindowContract;
