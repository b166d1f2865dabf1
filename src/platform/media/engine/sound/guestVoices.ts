interface Buses {
  /** Everything of the host but his voice, then his voice. */
  readonly own: AudioNode;
  readonly voice: AudioNode;
  readonly viewers: AudioNode;
  readonly speakers: AudioNode;
}

interface Voice {
  readonly player: HTMLAudioElement;
  readonly node: MediaStreamAudioSourceNode;
  readonly volume: GainNode;
}

/** The voices of a call: the guests' to viewers and speakers, the host's own sound to the guests. */
export class GuestVoices {
  readonly #context: AudioContext;
  readonly #buses: Buses;
  readonly #voices = new Map<string, Voice>();
  readonly #muted = new Set<string>();
  readonly #ownVoice: GainNode;
  #own: MediaStreamAudioDestinationNode | undefined;
  #isSilent = false;

  constructor(context: AudioContext, buses: Buses) {
    this.#context = context;
    this.#buses = buses;
    this.#ownVoice = new GainNode(context);
  }

  get isEmpty(): boolean {
    return this.#voices.size === 0;
  }

  /** One track for all guests. */
  ownSound(): MediaStreamTrack {
    if (!this.#own) {
      this.#own = new MediaStreamAudioDestinationNode(this.#context, { channelCount: 1 });
      this.#buses.own.connect(this.#own);
      this.#buses.voice.connect(this.#ownVoice).connect(this.#own);
    }
    const [track] = this.#own.stream.getAudioTracks();
    if (!track) throw new Error("the host's sound has no track");
    track.enabled = !this.#isSilent;
    return track;
  }

  /** The guests hear nothing of the host, whatever sounds. */
  silenceOwnSound(isSilent: boolean): void {
    this.#isSilent = isSilent;
    for (const track of this.#own?.stream.getTracks() ?? []) track.enabled = !isSilent;
  }

  muteOwnVoice(isMuted: boolean): void {
    this.#ownVoice.gain.value = isMuted ? 0 : 1;
  }

  add(user: string, track: MediaStreamTrack): void {
    this.remove(user);
    const mediaStream = new MediaStream([track]);
    const player = new Audio(); // without one Chromium decodes nothing
    player.muted = true;
    player.srcObject = mediaStream;
    player.play().catch((error: unknown) => console.warn("[engine] a guest's voice", error));
    const node = new MediaStreamAudioSourceNode(this.#context, { mediaStream });
    const volume = new GainNode(this.#context, { gain: this.#muted.has(user) ? 0 : 1 });
    node.connect(volume);
    volume.connect(this.#buses.viewers);
    volume.connect(this.#buses.speakers);
    this.#voices.set(user, { player, node, volume });
  }

  /** Also before his voice has come. */
  mute(user: string, isMuted: boolean): void {
    if (isMuted) this.#muted.add(user);
    else this.#muted.delete(user);
    const voice = this.#voices.get(user);
    if (voice) voice.volume.gain.value = isMuted ? 0 : 1;
  }

  remove(user: string): void {
    const voice = this.#voices.get(user);
    this.#voices.delete(user);
    if (voice) {
      voice.player.srcObject = null;
      voice.node.disconnect();
      voice.volume.disconnect();
    }
  }

  /** Nobody is there any more to hear the host. */
  endOwnSound(): void {
    if (!this.#own) return;
    this.#buses.own.disconnect(this.#own);
    this.#buses.voice.disconnect(this.#ownVoice);
    this.#ownVoice.disconnect();
    for (const track of this.#own.stream.getTracks()) track.stop();
    this.#own = undefined;
  }
}
