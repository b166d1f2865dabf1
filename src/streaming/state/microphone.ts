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

/** Why nobody hears the host: he has silenced himself, or his microphone gives nothing. */
export type Unheard = "muted" | "lost";

/** Who has chosen no microphone knows it. */
const unheard = computed((): Unheard | undefined => {
  const {
    device = "none",
    muted,
    volume = 0,
  } = programme().sources[DEFAULT_MICROPHONE]?.sound ?? {};
  if (device === "none") return undefined;
  if (muted || volume <= 0) return "muted";
  const { isLost, isSilent } = running().sources[DEFAULT_MICROPHONE] ?? {};
  return isLost || isSilent ? "lost" : undefined;
});

export const hostUnheard = (): Unheard | undefined => unheard.get();
