import { IpcChannel } from "#common/ipcChannel.ts";
import {
  startMultiLinkmic,
  startMultiPkLinkmic,
  startSingleLinkmic,
} from "#streaming/linkmic/startLinkmic.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { linkmicList } from "#windows/linkmicList.ts";

/** Whom the host has chosen in the list. */
export const linkmicListAnswers = answersTo(linkmicList, {
  says: {
    [IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT]: startSingleLinkmic,
    [IpcChannel.EVENT_MULTI_LINKMIC_DOCONNECT]: startMultiLinkmic,
    [IpcChannel.EVENT_MULTI_PK_LINKMIC_DOCONNECT]: startMultiPkLinkmic,
  },
});
