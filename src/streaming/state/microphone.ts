import { computed } from "mobx";

import { DEFAULT_MICROPHONE } from "#platform/media/programme/programme.ts";
import { programme, running } from "#streaming/sdk/programme.ts";

/** Whether anybody can hear the host by his microphone: it is there, and no switch has silenced it. */
const isOpen = computed(() => {
  const { muted, device } = programme().sources[DEFAULT_MICROPHONE]?.sound ?? {};
  const isMissing = device === "none" || running().sources[DEFAULT_MICROPHONE]?.isLost === true;
  return muted === false && !isMissing;
});

export const isMicrophoneOpen = (): boolean => isOpen.get();
