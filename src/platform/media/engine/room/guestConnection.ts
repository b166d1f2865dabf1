import type { RelayAccess } from "#common/linkmic.ts";

/** What two engines say to each other, through main and the service. */
export type Words =
  /** First, and again by an engine that has started anew: a name for this side of the connection. */
  | { readonly hello: string }
  | { readonly call: string; readonly description: RTCSessionDescriptionInit }
  | { readonly call: string; readonly candidate: RTCIceCandidateInit };

export interface GuestTools {
  /** One of the two makes the calls. */
  readonly isCaller: boolean;
  readonly voice: MediaStreamTrack;
  readonly picture: MediaStreamTrack;
  readonly relay: RelayAccess | undefined;
  say(words: Words): void;
  take(track: MediaStreamTrack): void;
}

/** Picture and voice to one other host and back. */
export class GuestConnection {
  readonly #tools: GuestTools;
  #name: string = crypto.randomUUID();
  /** The other side's, as the last call found it. */
  #called = "";
  #call = "";
  #mostBits = 0;
  #connection: RTCPeerConnection | undefined;
  #order: Promise<void> = Promise.resolve();

  constructor(tools: GuestTools) {
    this.#tools = tools;
    tools.say({ hello: this.#name });
  }

  hear(words: Words): void {
    this.#next(() => this.#take(words));
  }

  /** In bits a second; also before there is a connection. */
  limitPicture(mostBits: number): void {
    if (mostBits === this.#mostBits) return;
    this.#mostBits = mostBits;
    this.#next(() => this.#limit());
  }

  /** One step at a time; one that fails stops none after it. */
  #next(step: () => Promise<void>): void {
    this.#order = this.#order
      .then(step)
      .catch((error: unknown) => console.warn("[engine] the way to a guest", error));
  }

  close(): void {
    this.#connection?.close();
    this.#connection = undefined;
    this.#call = "";
  }

  async #take(words: Words): Promise<void> {
    if ("hello" in words) {
      if (!this.#tools.isCaller) this.#tools.say({ hello: this.#name });
      else if (words.hello !== this.#called) {
        this.#called = words.hello;
        await this.#offer();
      }
    } else if ("candidate" in words) {
      if (words.call === this.#call) await this.#connection?.addIceCandidate(words.candidate);
    } else if (words.description.type === "offer") await this.#accept(words);
    else if (words.call === this.#call && this.#connection) {
      await this.#connection.setRemoteDescription(words.description);
      await this.#limit();
    }
  }

  #open(call: string): RTCPeerConnection {
    this.close();
    this.#call = call;
    const { servers = [], isOnlyWay = false } = this.#tools.relay ?? {};
    const connection = new RTCPeerConnection({
      bundlePolicy: "max-bundle",
      iceServers: [...servers],
      iceTransportPolicy: isOnlyWay ? "relay" : "all",
    });
    this.#connection = connection;
    connection.addEventListener("icecandidate", ({ candidate }) => {
      if (candidate) this.#tools.say({ call, candidate: candidate.toJSON() });
    });
    connection.addEventListener("track", ({ track }) => this.#tools.take(track));
    connection.addEventListener("connectionstatechange", () => {
      if (connection === this.#connection && connection.connectionState === "failed") this.#again();
    });
    return connection;
  }

  #again(): void {
    if (this.#tools.isCaller) this.#next(() => this.#offer());
    else {
      this.#name = crypto.randomUUID();
      this.#tools.say({ hello: this.#name });
    }
  }

  async #offer(): Promise<void> {
    const connection = this.#open(crypto.randomUUID());
    connection.addTransceiver(this.#tools.voice);
    preferH264(connection.addTransceiver(this.#tools.picture));
    await this.#describe(connection);
  }

  async #accept({ call, description }: Extract<Words, { description: object }>): Promise<void> {
    const connection = this.#open(call);
    await connection.setRemoteDescription(description);
    for (const transceiver of connection.getTransceivers()) {
      const isPicture = transceiver.receiver.track.kind === "video";
      await transceiver.sender.replaceTrack(isPicture ? this.#tools.picture : this.#tools.voice);
      transceiver.direction = "sendrecv";
      if (isPicture) preferH264(transceiver);
    }
    await this.#describe(connection);
    await this.#limit();
  }

  async #describe(connection: RTCPeerConnection): Promise<void> {
    await connection.setLocalDescription();
    const description = connection.localDescription?.toJSON() as RTCSessionDescriptionInit;
    this.#tools.say({ call: this.#call, description });
  }

  /** A slow machine gives fewer pictures, not smaller ones: the tile's size never jumps. */
  async #limit(): Promise<void> {
    for (const sender of this.#connection?.getSenders() ?? []) {
      if (sender.track?.kind !== "video") continue;
      const parameters = sender.getParameters();
      parameters.degradationPreference = "maintain-resolution";
      for (const encoding of parameters.encodings) encoding.maxBitrate = this.#mostBits;
      await sender.setParameters(parameters);
    }
  }
}

function preferH264(transceiver: RTCRtpTransceiver): void {
  const codecs = RTCRtpSender.getCapabilities("video")?.codecs ?? [];
  transceiver.setCodecPreferences(codecs.filter(({ mimeType }) => /h264|rtx/i.test(mimeType)));
}
