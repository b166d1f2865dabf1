import { type HostSource, sourceKinds } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import type { IconName } from "#renderer/ui/iconName.ts";

/** How a kind of source is offered. */
interface SourceEntry {
  readonly icon: IconName;
  /** Without this ability of the host's it is not. */
  readonly needs?: keyof Abilities;
  /** Below the service's materials instead of among what this machine has. */
  readonly isMaterial?: true;
}

export interface Abilities {
  videoCarousel: boolean;
  mobileCamera: boolean;
  text: boolean;
}

/** In the order in which they are offered. */
const tiles: Readonly<Record<HostSource, SourceEntry>> = {
  CAMERA: { icon: "source-camera-large" },
  IMAGE: { icon: "source-image-large" },
  MEDIA: { icon: "source-media-large" },
  SLIDERSHOW: { icon: "source-slidershow-large" },
  VLC_VIDEO: { icon: "source-carousel-large", needs: "videoCarousel" },
  WINDOW_CAPTURE: { icon: "source-windowcapture-large" },
  DESKTOP_CAPTURE: { icon: "source-desktopcapture-large" },
  GAME_CAPTURE: { icon: "source-gamecapture-large" },
  DECKLINK: { icon: "source-decklink-large" },
  MOBILE_CAMERA: { icon: "source-mobile-camera-large", needs: "mobileCamera" },
  TIMER: { icon: "source-timer-large", isMaterial: true },
  TEXT: { icon: "source-text-large", isMaterial: true, needs: "text" },
};

export const offeredSources = (Object.keys(tiles) as HostSource[]).map((kind) => ({
  type: SourceType[kind],
  ...sourceKinds[kind].offered,
  ...tiles[kind],
}));

export const MATERIAL_ICONS: Readonly<Record<string, IconName>> = {
  customizedCard: "source-customizedcard-large",
  intelligentCard: "source-intelligentcard-large",
  anchorCard: "source-anchorcard-large",
  greenScreenCard: "source-greenscreen-large",
  aiGreenBack: "source-greenback-large",
};

/** They have a place of their own in the program. */
const ELSEWHERE = ["orderMods", "textMarqueeCard", "aiAssistant"];

/** What the service offers this host. `hasAiCard`: he has the intelligent card elsewhere. */
export function offeredMaterials(
  entries: readonly (MaterialEntry | undefined)[],
  hasAiCard: boolean,
): MaterialEntry[] {
  const hidden = hasAiCard ? [...ELSEWHERE, "intelligentCard"] : ELSEWHERE;
  return entries.filter(
    (entry): entry is MaterialEntry =>
      isSameString(entry?.isEnabled, true) && !hidden.includes(entry?.detail?.value ?? ""),
  );
}
