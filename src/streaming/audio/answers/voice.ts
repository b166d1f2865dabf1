import { isSameString } from "#common/text/textForm.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import {
  audioPlayoutTestListen,
  changeAudioPlayoutVoice,
  pushAudioPlayoutMessage,
  setAudioPlayoutEnabled,
} from "#streaming/audio/audioPlayoutControl.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";

/** The voice that reads viewers' messages aloud, as its window sets it. */
export const voice: Handlers = {
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_ENABLE]: ({ enable }) =>
    setAudioPlayoutEnabled(isSameString(enable, true)),
  [IpcChannel.EVENT_AUDIO_PLAYOUT_TEST_LISTEN]: audioPlayoutTestListen,
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_VOLUME]: ({ volume }) =>
    changeAudioPlayoutVoice("SetAudioPlayoutVolume", volume),
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_RATE]: ({ rate }) =>
    changeAudioPlayoutVoice("SetAudioPlayoutRate", rate),
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_PITCH]: ({ pitch }) =>
    changeAudioPlayoutVoice("SetAudioPlayoutPitch", pitch),
  [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_TEXT]: ({ info }) => pushAudioPlayoutMessage(info),
};
