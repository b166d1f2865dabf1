import { compareStructural, reaction } from "mobx";

import { NO_MICROPHONE } from "#renderer/ui/sound.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";

/**
 * The host has one microphone. A call's button is one more switch of it, beside the one below the picture, and
 * the others in the room read whether they can hear him, wherever he has pressed.
 */

const microphone = () => rootStore().streaming.getCurrentDefaultAudioInput();

export function switchMicrophone(on: boolean): void {
  const control = microphone();
  if (!control) return;
  if (on && control.isLost) toast.error(NO_MICROPHONE);
  volumeControls.toggleMuted([control.uuid], !on);
}

/** What he has silenced in a call stays so until he opens it himself: viewers would hear him without his knowing. */
export function tellSilence(): void {
  if (microphone()?.muted) toast.info("连麦已结束，您的麦克风仍是关闭的");
}

/** Tells the room of each change. Returns what ends it. */
export const followMicrophone = ({ streaming, linkmic }: RootStore): (() => void) =>
  reaction(
    () => ({ room: linkmic.channelId, isOpen: isMicrophoneOpen() }),
    ({ room, isOpen }, before) => {
      if (room === undefined) return;
      const isNews = room === before?.room; // each room begins with open voices
      if (!isOpen || (isNews && !linkmic.isMutedByOther))
        streaming.streamSdk?.LinkMicMuteSelf(!isOpen);
      if (isNews) toast.success(isOpen ? "已解除静音" : "已静音");
      linkmic.reportLocalVoice();
    },
    { equals: compareStructural },
  );
