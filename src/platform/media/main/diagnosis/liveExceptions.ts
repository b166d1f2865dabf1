import {
  type DetectFinding,
  DiagnosisItem as Item,
  DiagnosisSolutionAction as Action,
  DiagnosisTipType as Found,
} from "#common/diagnosis.ts";
import {
  type AutoOptimizeAction,
  type DetectedException,
  AutoOptimizeActionType as Fix,
  ExceptionDetectType as Kind,
  ExceptionTipType as Tip,
} from "#common/exceptions.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { Source } from "#platform/media/programme/programme.ts";
import type { SeenSource } from "#platform/media/protocol.ts";

/** What goes wrong while a live runs, in the words that are used then. */

/** The machine and the line are watched each second. */
export const liveItems: readonly Item[] = [
  Item.CAPTURE_FPS,
  Item.CAPTURE_IMAGE_QUALITY,
  Item.MEDIA_SOURCE,
  Item.AUDIO_NO_SOUND,
  Item.AUDIO_NOISE,
  Item.AUDIO_MUITI_SOUND_INPUT,
];

/** What it concerns, what the host reads, and what mends it. */
const words: Partial<Record<string, readonly [Kind, Tip, Fix?]>> = {
  [Found.CAPTURE_BLACK]: [Kind.DSHOW, Tip.CAPTURE_BLACK, Fix.CAMERA_UPDATE],
  [Found.CAPTURE_FPS]: [Kind.DSHOW, Tip.LOW_FPS],
  [Found.MEDIA_RESOLUTION]: [
    Kind.FFMPEG_SOURCE_INFO,
    Tip.VIDEO_HIGH_RESOLUTION,
    Fix.REDUCE_VIDEO_BITRATE,
  ],
  [Found.MEDIA_BITRATE]: [Kind.FFMPEG_SOURCE_INFO, Tip.HIGH_BITRATE, Fix.REDUCE_VIDEO_BITRATE],
  [Found.AUDIO_NO_SOUND]: [Kind.AUDIO, Tip.NO_SOUND],
  [Found.AUDIO_NOISE]: [Kind.AUDIO, Tip.NOISE_SOUND, Fix.SET_ORVAPM_PARAM],
  [Found.AUDIO_MUITI_SOUND_INPUT]: [Kind.AUDIO, Tip.MUITI_SOUND_INPUT],
};

export function exceptionOf({ tipType, args }: DetectFinding): DetectedException[] {
  const [{ uuid = "", actionType, param } = {}] = args?.actions ?? [];
  const isMuted = isSameString(actionType, Action.SET_MUTE);
  const [kind, tip, fix] = isMuted
    ? ([Kind.AUDIO, Tip.AUDIO_BAD_MUTE, Fix.MUTE] as const)
    : (words[textOf(tipType)] ?? []);
  if (kind === undefined || tip === undefined) return [];
  const actions = fix === undefined ? [] : [{ uuid, type: fix, param }];
  return [exception(kind, tip, args?.names, actions)];
}

/** A camera that hangs gives the same picture again and again; a real one is never quite still. */
export const stillCameras = (seen: readonly (readonly [Source, SeenSource])[]) =>
  seen
    .filter(([, { isStill, fps, look }]) => isStill && fps > 0 && (look?.contrast ?? 0) > 16)
    .map(([{ name, uuid }]) =>
      exception(Kind.DSHOW, Tip.CAPTURE_REPEAT, [name], [{ uuid, type: Fix.CAMERA_UPDATE }]),
    );

const exception = (
  type: Kind,
  tips_type: Tip,
  names: readonly string[] = [],
  actions: readonly AutoOptimizeAction[] = [],
): DetectedException => ({
  type,
  timestamp: Date.now(),
  data: { tips_type, args: { names, actions } },
});
