import { IpcChannel } from "#common/ipcChannel.ts";
import { AudioMode } from "#common/sound.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { liveSettings } from "#windows/liveSettings.ts";

/** Takes over what the live settings window changes. */
export const settingsAnswers = answersTo(liveSettings, {
  says: {
    [IpcChannel.EVENT_CACHE_STREAM_SETTING](changes) {
      const { streaming } = rootStore();
      // picture and sound carry one clock, so an engine may have nothing to do: they are together already
      if (changes.isSetSyncAudioVideo) streaming.streamSdk?.bridge.SyncAudioVideo();
      streaming.updateGlobalSetting(changes);
      // as the window tells the host
      if (changes.audioMode === AudioMode.MUSIC_MODE) volumeControls.endVoiceCare();
    },
  },
  meanwhile: { [IpcChannel.EVENT_CACHE_STREAM_SETTING]: "done" },
});
