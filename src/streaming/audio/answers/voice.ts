/*
 * Passes what two windows say about the reading voice on to audioPlayoutControl. The voice's own
 * window switches it, tries it out and sets its volume, rate and pitch; the comment panel hands
 * over messages to be read. Checks are left to the functions called, so nothing is tested here.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import {
  audioPlayoutTestListen,
  changeAudioPlayoutVoice,
  pushAudioPlayoutMessage,
  setAudioPlayoutEnabled,
} from "#streaming/audio/audioPlayoutControl.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { commentPanel } from "#windows/livePanels.ts";
import { voiceBroadcast } from "#windows/voiceBroadcast.ts";

/** The voice that reads viewers' messages aloud, as its window sets it. */
export const voiceAnswers = answersTo(voiceBroadcast, {
  says: {
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_ENABLE]: ({ enable }) => setAudioPlayoutEnabled(enable),
    [IpcChannel.EVENT_AUDIO_PLAYOUT_TEST_LISTEN]: audioPlayoutTestListen,
    // A volume outside 0 to 100 is dropped by the function called; for rate and pitch the limits
    // are -10 and 10.
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_VOLUME]: ({ volume }) =>
      changeAudioPlayoutVoice("volume", volume),
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_RATE]: ({ rate }) => changeAudioPlayoutVoice("rate", rate),
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_PITCH]: ({ pitch }) =>
      changeAudioPlayoutVoice("pitch", pitch),
  },
  meanwhile: {
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_ENABLE]: "done",
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_VOLUME]: "done",
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_RATE]: "done",
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_PITCH]: "done",
  },
});

/** Comments that another window was the first to hear of. */
export const spokenMessages = answersTo(commentPanel, {
  says: {
    // Messages with an id already known are skipped there, so a comment that reaches this window
    // twice is read once.
    [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_TEXT]: ({ info }) => pushAudioPlayoutMessage(info),
  },
  meanwhile: { [IpcChannel.EVENT_AUDIO_PLAYOUT_SET_TEXT]: "done" },
});
