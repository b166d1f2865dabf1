/** All in dB; 0 is full scale. */
const WANTED = -20;
/** What is quieter is no voice: a pause must not raise the noise of the room. */
const SILENCE = -50;
const MOST = 18;
const LEAST = -12;
/** A look: a voice that is too loud comes down at once, one that is quiet is raised slowly. */
const UP = 0.15;
const DOWN = 1;

/** Keeps a voice at one loudness, whether the host leans forward or back. */
export class VoiceLeveller {
  gain = 0;

  /** Takes the loudness of the last moment, every 50 ms, and gives the gain for the next. */
  next(loudness: number): number {
    if (loudness < SILENCE) return this.gain;
    const missing = Math.min(MOST, Math.max(LEAST, WANTED - loudness)) - this.gain;
    this.gain += Math.min(UP, Math.max(-DOWN, missing));
    return this.gain;
  }
}
