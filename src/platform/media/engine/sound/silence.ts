import { decibels, peakOf } from "#platform/media/engine/sound/voiceLevels.ts";
import { DEAD_MICROPHONE } from "#platform/media/protocol.ts";

/** In milliseconds. Some microphones give nothing between two sentences. */
const SILENT_AFTER = 10_000;
const LOOK_EVERY = 500;

/** Tells when nothing at all has come for a while, and when something comes again. Returns what ends it. */
export function watchSilence(sound: AudioNode, tell: (isSilent: boolean) => void): () => void {
  const { context } = sound;
  const ear = new AnalyserNode(context, { fftSize: 32_768 }); // more than comes between two looks
  const samples = new Float32Array(ear.fftSize);
  sound.connect(ear);
  let heardAt = performance.now();
  let isSilent = false;
  const look = setInterval(() => {
    const now = performance.now();
    ear.getFloatTimeDomainData(samples);
    // a mix that rests hears nobody
    if (context.state !== "running" || decibels(peakOf(samples)) > DEAD_MICROPHONE) heardAt = now;
    const is = now - heardAt > SILENT_AFTER;
    if (is !== isSilent) tell(is);
    isSilent = is;
  }, LOOK_EVERY);
  return () => {
    clearInterval(look);
    sound.disconnect(ear);
  };
}
