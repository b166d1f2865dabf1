import type { DetectFinding } from "#common/diagnosis.ts";
import { createEventBus } from "#renderer/base/eventBus.ts";

/** The buses of a page. What must reach another window goes over `windowMessenger`. */

export const appEventBus = createEventBus<{
  RUNTIME_ASSETS_PREPARED: (assets: readonly unknown[]) => void;
}>();

/** A push message says that viewers get a poor picture. */
export const lowQualityNoticeBus = createEventBus<{
  LOW_QUALITY_NOTICE: (message: unknown) => void;
}>();

/** What the engine found while checking the picture before the live. */
export const beforeLiveDetectBus = createEventBus<{
  BEFORE_LIVE_DETECT: (found: unknown) => void;
}>();

/** What the assistant offers to mend, in a bubble at its entry. */
export const copilotBus = createEventBus<{
  EXCEPTION_OCCUR: (
    popover: { title?: string; desc: string; actionLabel: string },
    finding: DetectFinding,
  ) => void;
}>();

export const MediaEventBus = createEventBus<{
  /** Where a video carousel stands: its source, the source's kept settings, the player's data. */
  EVENT_SET_MEDIA_POS_CALLBACK: (position: {
    uuid: string;
    settings: unknown;
    data: unknown;
  }) => void;
  SYNC_VOLUME_CONTROL: (change: {
    subType: "AUDIO_INPUT" | "AUDIO_OUTPUT";
    data: { volume?: number; muted?: boolean };
  }) => void;
  OPEN_TEXT_HISTORY: () => void;
  CLOSE_TEXT_HISTORY: () => void;
}>();

export const StreamingEventBus = createEventBus<{
  EVENT_STREAMING_TIMER_GROUP_START: (sourceId: string) => void;
  EVENT_STREAMING_TIMER_GROUP_CLEAR: (sourceId: string) => void;
  /** An empty text, then the restored audio source. */
  EVENT_STREAMING_VOLCONTROL_CREATE: (nothing: string, source: unknown) => void;
  EVENT_RESTORE_VOLCONTROL: (result: unknown) => void;
  /** "3, 2, 1" is over: the push begins. */
  EVENT_COUNTDOWNTIME_OUT: () => void;
}>();
