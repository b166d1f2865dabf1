import { LinkMicErrorCode, LinkMicRoomEvent, type RoomEvent } from "#common/linkmic.ts";
import { GuestConnection, type Words } from "#platform/media/engine/room/guestConnection.ts";
import type { Mixer } from "#platform/media/engine/sound/mixer.ts";
import type { EngineGuest, EngineRoom } from "#platform/media/protocol.ts";
import { newVideoTrack, videoFramesOf } from "#platform/media/trackFrames.ts";

export interface HostsTools {
  readonly mixer: Mixer;
  say(user: string, words: Words): void;
  /** Where the host's own picture goes, small; nothing when nobody is there to see it. */
  sendPicture(to: WritableStream<VideoFrame> | undefined): void;
  openFeed(id: string, frames: ReadableStream<VideoFrame>): void;
  closeFeed(id: string): void;
  /** Whom the viewers see beside the host, from the top. */
  showGuests(feeds: readonly string[]): void;
  event(event: RoomEvent): void;
  error(errorCode: LinkMicErrorCode, userId: string): void;
}

/** How long a guest may take until he is heard and seen, also on a machine without idle time. */
const FIRST_FRAMES = 20_000;
const MOST_BITS = { one: 500_000, several: 200_000 };

interface Guest {
  readonly connection: GuestConnection;
  readonly late: number;
  isHeard: boolean;
  isSeen: boolean;
}

/** The feed in which a guest's picture comes. */
export function feedOfGuest(user: string): string {
  return `guest ${user}`;
}

/** The other hosts of the room: their pictures and voices here, the own ones there. */
export class Hosts {
  readonly #tools: HostsTools;
  readonly #guests = new Map<string, Guest>();
  #picture: ReturnType<typeof newVideoTrack> | undefined;

  constructor(tools: HostsTools) {
    this.#tools = tools;
  }

  update(room: EngineRoom | undefined): void {
    const guests = room?.guests ?? [];
    for (const user of this.#guests.keys())
      if (!guests.some((guest) => guest.user === user)) this.#drop(user);
    if (room && guests.length > 0) {
      this.#tools.mixer.muteVoiceForGuests(room.isMuted);
      for (const guest of guests) this.#welcome(guest, room);
      const bits = guests.length > 1 ? MOST_BITS.several : MOST_BITS.one;
      for (const { connection } of this.#guests.values()) connection.limitPicture(bits);
    } else this.#endOwn();
    this.#tools.showGuests(
      guests.filter(({ isSeen }) => isSeen).map(({ user }) => feedOfGuest(user)),
    );
  }

  hear(user: string, words: Words): void {
    this.#guests.get(user)?.connection.hear(words);
  }

  /** The first picture of a guest has arrived. */
  seen(feed: string, video_width: number, video_height: number): void {
    const [user, guest] = [...this.#guests].find(([each]) => feedOfGuest(each) === feed) ?? [];
    if (!user || !guest || guest.isSeen) return;
    guest.isSeen = true;
    const event = LinkMicRoomEvent.REMOTE_FIRST_VIDEO_FRAME;
    this.#tools.event({ event, userId: user, video_width, video_height });
  }

  #welcome({ user, isHeard }: EngineGuest, { self, relay }: EngineRoom): void {
    if (!this.#guests.has(user)) {
      const connection = new GuestConnection({
        isCaller: self < user,
        voice: this.#tools.mixer.soundForGuests(),
        picture: this.#ownPicture(),
        relay,
        say: (words) => this.#tools.say(user, words),
        take: (track) => this.#take(user, track),
      });
      const late = window.setTimeout(() => this.#complain(user), FIRST_FRAMES);
      this.#guests.set(user, { connection, late, isHeard: false, isSeen: false });
    }
    this.#tools.mixer.muteGuest(user, !isHeard);
  }

  #take(user: string, track: MediaStreamTrack): void {
    if (track.kind === "video") {
      this.#tools.openFeed(feedOfGuest(user), videoFramesOf(track));
      return;
    }
    this.#tools.mixer.addGuest(user, track);
    const hear = () => {
      const guest = this.#guests.get(user);
      if (!guest || guest.isHeard) return;
      guest.isHeard = true;
      this.#tools.event({ event: LinkMicRoomEvent.REMOTE_FIRST_AUDIO_FRAME, userId: user });
    };
    if (track.muted) track.addEventListener("unmute", hear, { once: true });
    else hear();
  }

  #complain(user: string): void {
    const guest = this.#guests.get(user);
    if (!guest || (guest.isHeard && guest.isSeen)) return;
    const [event, error] = guest.isHeard
      ? [
          LinkMicRoomEvent.REMOTE_FIRST_VIDEO_FRAME_TIMEOUT,
          LinkMicErrorCode.REMOTE_FIRST_VIDEO_FRAME_TIMEOUT,
        ]
      : [
          LinkMicRoomEvent.REMOTE_FIRST_AUDIO_FRAME_TIMEOUT,
          LinkMicErrorCode.REMOTE_FIRST_AUDIO_FRAME_TIMEOUT,
        ];
    this.#tools.event({ event, userId: user });
    this.#tools.error(error, user);
  }

  #drop(user: string): void {
    const guest = this.#guests.get(user);
    this.#guests.delete(user);
    clearTimeout(guest?.late);
    guest?.connection.close();
    this.#tools.mixer.removeGuest(user);
    this.#tools.closeFeed(feedOfGuest(user));
  }

  /** One for all guests, made for the first of them. */
  #ownPicture(): MediaStreamTrack {
    if (!this.#picture) {
      this.#picture = newVideoTrack();
      this.#picture.contentHint = "motion";
      this.#tools.sendPicture(this.#picture.writable);
    }
    return this.#picture;
  }

  #endOwn(): void {
    this.#tools.mixer.endSoundForGuests();
    if (!this.#picture) return;
    this.#tools.sendPicture(undefined);
    this.#picture.stop();
    this.#picture = undefined;
  }
}
