import { makeAutoObservable } from "mobx";

const MAX_ANCHOR_LEVEL = 4;

/** Viewers' messages that are read aloud into the programme. */
export class AudioPlayoutStore {
  /** This window's id, the sender of its messages. */
  currentWebContentId = -1;
  audioPlayoutConfig: { maxAnchorLevel?: number } | undefined = undefined;
  playing = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Hosts above this level are not offered it. */
  getMaxAnchorLevel(): number {
    return this.audioPlayoutConfig?.maxAnchorLevel ?? MAX_ANCHOR_LEVEL;
  }
}
