import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import { loadable, localPathOf } from "#platform/media/engine/sources/loadable.ts";
import type { FoundParts } from "#platform/media/protocol.ts";
import { videoFramesOf } from "#platform/media/trackFrames.ts";

export interface FilmEvents {
  /** Its first picture is on the way: what was shown before can go. */
  settled(): void;
  playing(): void;
  /** In seconds, some four times a second and after each seek. */
  moved(position: number, duration: number): void;
  ended(): void;
  /** It shows nothing; what was shown before still stands. */
  failed(reason: string): void;
}

let films = 0;
/** Music and silent films, with what was found of them: there is no more. A sound effect must not wait twice. */
const complete = new Set<string>();

/** One loaded video or piece of music: its pictures go to the composition, its sound into the mix. */
export class Film {
  readonly #video = document.createElement("video");
  readonly #tools: DeviceTools;
  readonly #events: FilmEvents;
  readonly #feed = `film ${++films}`;
  readonly #node: MediaElementAudioSourceNode;
  #address: string;
  readonly #from: number;
  /** It is all there: before, nothing of it is seen or heard. */
  #isWhole = false;
  #isWanted = false;
  #isReplaced = false;
  #hasPicture = false;
  #stream: MediaStream | undefined;
  #isClosed = false;
  /** Nothing of it can be played. */
  isBroken = false;
  #endSound: (() => void) | undefined;

  /** `from`: where it begins, in seconds. */
  constructor(address: string, tools: DeviceTools, events: FilmEvents, from = 0) {
    const video = this.#video;
    this.#tools = tools;
    this.#events = events;
    this.#address = address;
    this.#from = from;
    video.crossOrigin = "anonymous";
    video.preload = "auto";
    this.#open(address);
    this.#node = new MediaElementAudioSourceNode(tools.mixer.context, { mediaElement: video });
    this.#node.connect(tools.mixer.strip(tools.source).input);
    const on = (type: string, listener: () => void) => {
      video.addEventListener(type, () => {
        if (!this.#isClosed) listener();
      });
    };
    // its time is that of the mix: it would stand still beside one that rests
    on("play", () => (this.#endSound ??= tools.mixer.run()));
    on("pause", () => this.#letMixRest());
    on("loadeddata", () => {
      this.#stream ??= (video as unknown as { captureStream(): MediaStream }).captureStream();
      const sounds = this.#stream.getAudioTracks().length;
      void this.#complete({ picture: video.videoWidth > 0, sound: sounds > 0 });
    });
    on("playing", () => {
      this.show();
      events.playing();
    });
    on("timeupdate", () => this.#tellPosition());
    on("ended", () => events.ended());
    on("error", () => void this.#complete({ picture: false, sound: false }));
  }

  #open(address: string): void {
    this.#video.src = loadable(address);
    if (this.#from > 0) this.#video.currentTime = this.#from;
  }

  /** What the browser cannot read of a local film, ffmpeg can: another one that plays takes its place. */
  async #complete(found: FoundParts): Promise<void> {
    const { picture, sound } = found;
    const path = localPathOf(this.#address);
    let reason = this.#video.error?.message ?? "";
    let isMissed = !picture && !sound;
    const key = `${path} ${picture} ${sound}`;
    const mayLack = !(picture && sound) && !complete.has(key);
    if (path !== undefined && !this.#isWhole && !this.#isReplaced && mayLack) {
      try {
        const other = await this.#tools.playable(path, found);
        if (this.#isClosed) return;
        if (other !== path) {
          this.#isReplaced = true;
          this.#stream = undefined; // it would keep the tracks of the first one
          this.#open(other);
          return;
        }
        if (picture || sound) complete.add(key);
      } catch (error) {
        if (this.#isClosed) return;
        // a film's sound alone would leave the host without a word
        isMissed = true;
        reason = error instanceof Error ? error.message : String(error);
      }
    }
    if (isMissed) {
      console.warn(`[engine] ${this.#address} cannot be played`, reason);
      this.isBroken = true;
      this.#events.failed(reason);
      return;
    }
    this.#isWhole = true;
    this.#openFeed();
    this.#events.settled();
    if (this.#isWanted) this.play();
  }

  /** It has been seen to its end, and stands there. */
  get isOver(): boolean {
    return this.#video.ended;
  }

  /** Begins again by itself, without a gap. */
  set loops(on: boolean) {
    this.#video.loop = on;
  }

  play(): void {
    this.#isWanted = true;
    if (!this.#isWhole) return;
    // refused for a file that cannot be played, which the error event tells
    this.#video.play().catch(() => {});
  }

  pause(): void {
    this.#isWanted = false;
    this.#video.pause();
  }

  seek(seconds: number): void {
    this.#video.currentTime = Math.max(0, seconds);
    this.#tellPosition();
  }

  /** Makes it the source's picture. */
  show(): void {
    if (this.#hasPicture) this.#tools.showFeed(this.#feed);
  }

  #openFeed(): void {
    const stream = this.#stream;
    if (!stream) return;
    this.#tools.facts({ hasSound: stream.getAudioTracks().length > 0 });
    let taken: MediaStreamTrack | undefined;
    const take = () => {
      const [track] = stream.getVideoTracks();
      if (!track || track === taken || this.#isClosed) return;
      taken = track;
      this.#hasPicture = true;
      this.#tools.openFeed(this.#feed, videoFramesOf(track));
      this.show();
    };
    take();
    // the track ends with the film: one that begins again gets another
    stream.addEventListener("addtrack", take);
  }

  #tellPosition(): void {
    const { currentTime, duration } = this.#video;
    if (Number.isFinite(duration)) this.#events.moved(currentTime, duration);
  }

  #letMixRest(): void {
    this.#endSound?.();
    this.#endSound = undefined;
  }

  close(): void {
    this.#isClosed = true;
    this.#letMixRest();
    this.#node.disconnect();
    this.#video.pause();
    this.#video.removeAttribute("src");
    this.#video.load(); // lets go of the file
    if (this.#hasPicture) this.#tools.closeFeed(this.#feed);
  }
}
