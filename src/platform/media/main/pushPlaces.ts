/**
 * Where a running push is taken; pure. One that goes elsewhere knows where it came from: a place that does not
 * take it is left again, and so on until one does.
 */
export interface PushPlaces {
  readonly address: string;
  /** Absent once pictures flow, and where there was no other. */
  readonly former?: string | undefined;
  /** How often it was not taken here. */
  readonly refusals: number;
}

/** The place may still hold its last connection for alive. */
const TRIES = 3;

export const placedAt = (address: string): PushPlaces => ({ address, refusals: 0 });

export function movedTo(places: PushPlaces, address: string): PushPlaces {
  const former = address === places.address ? places.former : places.address;
  return { address, former, refusals: 0 };
}

export function refusedAt(places: PushPlaces): PushPlaces {
  const refusals = places.refusals + 1;
  return refusals < TRIES ? { ...places, refusals } : leftFor(places);
}

/** Nobody answers there: that takes too long to be tried twice. */
export const leftFor = (places: PushPlaces): PushPlaces =>
  movedTo(places, places.former ?? places.address);
