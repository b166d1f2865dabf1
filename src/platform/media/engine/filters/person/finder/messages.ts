/** Which of the networks looks. */
export type Network = "face" | "points" | "body";

/** The sides of the square piece of a picture that each network takes. */
export const SIDES: Readonly<Record<Network, number>> = { face: 192, points: 192, body: 256 };

/** A picture of the flat face, ready to be laid on one that moves. */
export interface Painting {
  /** Alpha, luma, U and V of each of its pixels. */
  readonly pixels: Uint8Array<ArrayBuffer>;
  /** The triangles on which any of it shows: three points each. */
  readonly triangles: Uint16Array<ArrayBuffer>;
}

/** A whole package of makeup or props, read from its folder. */
export interface LoadedPackage {
  readonly layers: readonly LoadedLayer[];
  readonly props: readonly LoadedProp[];
  /** The file of its colour table. */
  readonly colours: string | undefined;
}

export interface LoadedLayer {
  /** The part of the face that must be seen for it: none, or the one side that it lies on. */
  readonly side: -1 | 0 | 1;
  /** It makes lighter and darker, and leaves the colours. */
  readonly isLight: boolean;
  /** It sits on a mouth that talks. */
  readonly isOnLips: boolean;
  readonly painting: Painting;
}

export interface LoadedProp {
  readonly painting: Painting;
  /** The points of the face between which it lies, or twice the same. */
  readonly by: number;
  readonly to: number;
  /**
   * Its size and how far it lies from there, in widths of the face; between two points `wide` and `right` are
   * parts of their distance.
   */
  readonly wide: number;
  readonly high: number;
  readonly right: number;
  readonly down: number;
}

/** What the finder's worker is asked; it answers each in turn with the same number. */
export type FinderWish =
  | { readonly do: "look"; readonly network: Network; readonly input: Float32Array<ArrayBuffer> }
  /** Where each of the 468 points lies in a flat picture of 512 x 512: x and y. */
  | { readonly do: "map" }
  | { readonly do: "paint"; readonly part: string }
  | { readonly do: "read"; readonly folder: string };

export interface FinderAnswers {
  /** The input comes back, to be used again. */
  look: {
    readonly results: readonly Float32Array<ArrayBuffer>[];
    readonly input: Float32Array<ArrayBuffer>;
  };
  map: Float32Array<ArrayBuffer>;
  paint: Painting;
  read: LoadedPackage;
}

export type ToFinder = { readonly id: number } & FinderWish;
export interface FromFinder {
  readonly id: number;
  readonly answer?: FinderAnswers[keyof FinderAnswers];
  readonly error?: string;
}
