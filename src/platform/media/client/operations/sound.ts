import { type Connection, settingsIn } from "#platform/media/client/nativeObject.ts";
import type { Sound } from "#platform/media/programme/programme.ts";

/** Spoken texts and the mixer as a whole. */
export function soundOperations({ mirror }: Connection) {
  let isSpeaking = false;
  let voice = { volume: 100, rate: 0, pitch: 0 };

  return {
    SetAudioPlayoutEnable(on: boolean) {
      isSpeaking = on;
      if (!on) mirror.tell("stopSpeaking");
    },
    SetAudioPlayoutText(text: string, isForHostAlone = false) {
      if (isSpeaking) mirror.tell("speak", text, voice, isForHostAlone);
    },
    SetAudioPlayoutVolume(volume: number) {
      voice = { ...voice, volume };
    },
    SetAudioPlayoutRate(rate: number) {
      voice = { ...voice, rate };
    },
    SetAudioPlayoutPitch(pitch: number) {
      voice = { ...voice, pitch };
    },

    /** JSON: what the mixer has set, by the sources' uuids. */
    GetAllAudioSettings(): string {
      const sources = Object.values(mirror.state.programme.sources);
      return JSON.stringify(
        Object.fromEntries(sources.map(({ uuid, name, sound }) => [uuid, { name, ...sound }])),
      );
    },
    SetAllAudioSettings(json: string) {
      const known = mirror.state.programme.sources;
      for (const [source, values] of Object.entries(settingsIn(json))) {
        const before = known[source]?.sound;
        if (before) mirror.apply({ do: "setSound", source, sound: matching(before, values) });
      }
    },

    /** Answers with an error's text, or none. */
    AsynFFmpegSeparateAudio(
      source: string,
      target: string,
      done: (error: string | undefined, result?: string) => void,
    ) {
      mirror.request("separateSound", source, target).then(
        () => done(undefined, target),
        (error: unknown) => done(String(error)),
      );
    },
  };
}

/** The document has been with a service: only members of the right type are taken. */
function matching(sound: Sound, values: unknown): Partial<Sound> {
  if (typeof values !== "object" || values === null) return {};
  const known = Object.entries(sound).flatMap(([name, value]) => {
    const given: unknown = Reflect.get(values, name);
    return typeof given === typeof value ? [[name, given]] : [];
  });
  return Object.fromEntries(known) as Partial<Sound>;
}
