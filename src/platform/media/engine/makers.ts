import { MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import type { Source } from "#platform/media/programme/programme.ts";

/** Opened in the engine's page: they bring frames, sound or both. */
export type DeviceName =
  | "camera"
  | "screen"
  | "player"
  | "carousel"
  | "standIn"
  | "guest"
  | "microphone"
  | "desktopSound";
/** Drawn in the engine's worker. */
export type ShowName = "image" | "text" | "slides" | "colour";

interface Maker {
  readonly device?: DeviceName;
  readonly show?: ShowName;
  /** It shows what happens at this moment. */
  readonly isLive?: true;
  /**
   * It says itself when it shows nothing: until then it is only opened anew, and its last picture stands.
   */
  readonly isCaptured?: true;
  /** What is told when its first picture has come. */
  readonly began?: { readonly type: NativeCallbackType; readonly info: object };
}

const screen = { device: "screen", isLive: true, isCaptured: true } as const;
const text = { show: "text" } as const;
const nothing: Maker = {};

/** What makes the pictures and the sound of each kind of source. */
const makers: Readonly<Record<SourceType, Maker>> = {
  [SourceType.IMAGE]: { show: "image" },
  [SourceType.COLOR]: { show: "colour" },
  [SourceType.SLIDERSHOW]: { show: "slides" },
  [SourceType.TEXT]: text,
  [SourceType.TIMER]: text,
  [SourceType.LYRIC_HELPER]: text,
  [SourceType.CAMERA]: {
    device: "camera",
    isLive: true,
    isCaptured: true,
    began: {
      type: NativeCallbackType.CAMERA_CONNECT,
      info: { method: "CameraConnect", result: "success" },
    },
  },
  [SourceType.MOBILE_CAMERA]: { device: "standIn", isLive: true },
  [SourceType.DECKLINK]: { device: "standIn", isLive: true },
  [SourceType.VIDEO_FRAME]: { device: "guest", isLive: true },
  [SourceType.DESKTOP_CAPTURE]: screen,
  [SourceType.WINDOW_CAPTURE]: screen,
  [SourceType.GAME_CAPTURE]: screen,
  [SourceType.MEDIA]: {
    device: "player",
    began: {
      type: NativeCallbackType.INPUT_MEDIA,
      info: { method: MediaStateEvent.MediaStartRendering },
    },
  },
  [SourceType.VLC_VIDEO]: { device: "carousel" },
  [SourceType.AUDIO_INPUT]: { device: "microphone" },
  [SourceType.AUDIO_OUTPUT]: { device: "desktopSound" },
  [SourceType.GROUP]: nothing, // its members do
  [SourceType.MOCKED_VOLCONTROL_SOURCE]: nothing,
  [SourceType.BROWSER]: nothing,
  [SourceType.CUSTOM]: nothing,
  [SourceType.VLC_HUMAN]: nothing,
};

/** Nothing makes a kind that only a newer version knows: a scene from another machine may have it. */
export const makerOf = (source: Pick<Source, "type"> | undefined): Maker =>
  (source && (makers as Partial<typeof makers>)[source.type]) ?? nothing;
