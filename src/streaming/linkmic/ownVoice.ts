import { compareStructural, reaction, when } from "mobx";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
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

/** In a call: what he silences there is heard again after it. */
export function switchMicrophone(on: boolean): void {
  const control = microphone();
  if (!control) return;
  if (on && control.isLost) toast.error(NO_MICROPHONE);
  volumeControls.toggleMuted([control.uuid], !on);
  localStore.set(StoreKey.MUTED_FOR_CALL, !on);
}

/** The call is over, perhaps because the program or its page has died. */
export async function openMicrophoneAgain(): Promise<void> {
  if (!localStore.isOn(StoreKey.MUTED_FOR_CALL)) return;
  localStore.delete(StoreKey.MUTED_FOR_CALL);
  await when(() => microphone() !== undefined); // after a start
  const control = microphone();
  if (!control?.muted) return;
  volumeControls.toggleMuted([control.uuid], false);
  toast.info("连麦已结束，您的麦克风已恢复");
}

/** Tells the room of each change. Returns what ends it. */
export const followMicrophone = ({ streaming, linkmic }: RootStore): (() => void) =>
  reaction(
    () => ({ room: linkmic.channelId, isOpen: isMicrophoneOpen() }),
    ({ room, isOpen }, before) => {
      if (isOpen) localStore.delete(StoreKey.MUTED_FOR_CALL);
      if (room === undefined) return;
      const isNews = room === before?.room; // each room begins with open voices
      if (!isOpen || (isNews && !linkmic.isMutedByOther))
        streaming.streamSdk?.LinkMicMuteSelf(!isOpen);
      if (isNews) toast.success(isOpen ? "已解除静音" : "已静音");
      linkmic.reportLocalVoice();
    },
    { equals: compareStructural },
  );
