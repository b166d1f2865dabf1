/** What is to be known of a film. */
export interface FilmFigures {
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  /** Bits a second, sound included. */
  readonly bitrate: number;
  readonly isOnline: boolean;
  readonly isTransparent: boolean;
}

/** A film beyond these costs more than viewers see of it. */
export const LARGEST_FILM = {
  /** Of the longer and of the shorter side. */
  long: 1920,
  short: 1200,
  fps: 61,
  bitrate: 10_000_000,
};

export const isOnlineAddress = (address: string): boolean => /^https?:/i.test(address);
