/** A block of a track's sound on its way into the mix. */
export interface SoundBlock {
  /** The left and the right, or one for both. */
  readonly sides: readonly Float32Array<ArrayBuffer>[];
  /** Samples a second. */
  readonly rate: number;
}

/** What the mix calls the processor that plays them. */
export const TRACK_SOUND = "track-sound";
