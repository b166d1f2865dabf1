import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { flag, list, whole, type WindowContract } from "#windows/contract.ts";
import { soundChanges, deviceChanges, type SoundRecord } from "#windows/messages/sounds.ts";

/** Every sound of the programme. */
export const mixer = {
  type: WindowType.VOLCONTROL_DETAIL,
  opened: { volcontrols: list<SoundRecord>() },
  says: {
    ...soundChanges,
    ...deviceChanges,
    /** The window goes: what was changed is kept. */
    [IpcChannel.EVENT_SETTING_SAVE_CACHE]: {},
  },
  shows: {
    [IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST]: whole<readonly SoundRecord[]>(),
    /** Whether the host may change volumes; a punishment can forbid it. */
    [IpcChannel.EVENT_UPDATE_SILENCT_STATUS]: { isAllowed: flag },
  },
} as const satisfies WindowContract;
