import { mkdirSync } from "node:fs";
import { createServer, type Socket } from "node:net";
import { join } from "node:path";

import type NodeMediaServer from "node-media-server";
import type { FlvListener, RtmpSession } from "node-media-server";

import { settings } from "#common/settings.ts";
import { keyOfLine, type Live, type StreamLine } from "#localservice/lives.ts";
import { firstPicture, startRecording } from "#localservice/recording.ts";
import { canBeSlow } from "#localservice/slowLine.ts";

/**
 * "slow" is a weak line, "silent" takes connections and says nothing, "closed" refuses them; all of it also
 * befalls running pushes. "full" refuses only new ones.
 */
export type IngestMood = "open" | "slow" | "silent" | "full" | "closed";

/** A push as the ingest saw it; still there after its end. */
export interface Push {
  liveId: string;
  line: StreamLine;
  since: number;
  until?: number;
  pictures: number;
  keyPictures: number;
  /** Packets of sound; without them its viewers hear nothing. */
  sounds: number;
  bytes: number;
  width: number;
  height: number;
  lastPicture: number;
  /** The longest time without a picture, in milliseconds. */
  longestSilence: number;
}

interface Hooks {
  /** What the stream's name stands for, if it may be pushed now. */
  expecting(name: string): { live: Live; line: StreamLine } | undefined;
  changed(live: Live, line: StreamLine, arriving: boolean): void;
  refused(reason: string): void;
}
const APP = "live";
const MOST_PUSHES = 64;
const KEPT = 50;
/** Before a push names its stream, in bytes and milliseconds. */
const LARGEST_GREETING = 100_000;
const LONGEST_GREETING = 20_000;

/** Takes the pushed streams, keeps their last minutes and tells when they come and go. */
export class Ingest {
  /** Newest last. */
  readonly pushes: Push[] = [];
  /** Of the recordings. */
  readonly folder: string;
  readonly #hooks: Hooks;
  #media: NodeMediaServer | undefined;
  readonly #sockets = new Set<Socket>();
  /** By the stream's name. */
  readonly #unproven = new WeakMap<Socket, NodeJS.Timeout>();
  readonly #sessions = new Map<string, RtmpSession>();
  // The package's own listener would end this process when the port is taken, and cannot be silenced.
  readonly #server = createServer((socket) => this.#take(socket));
  #mood: IngestMood = "open";

  constructor(folder: string, hooks: Hooks) {
    this.folder = join(folder, "streams");
    mkdirSync(this.folder, { recursive: true });
    this.#hooks = hooks;
  }

  async listen(): Promise<void> {
    // only now: it takes longer to load than all the rest of the service, and pushes come late
    const { default: log } = await import("node-media-server/src/core/logger.js");
    log.log = () => {}; // its lines name the streams' keys
    const { default: MediaServer } = await import("node-media-server");
    this.#media = new MediaServer({});
    this.#media.on("prePublish", (session) => this.#begin(session));
    this.#server.maxConnections = MOST_PUSHES; // each costs memory before it has said a word
    await new Promise<void>((resolve, reject) => {
      this.#server.once("error", reject);
      this.#server.listen(Number(settings.ingestPort), "127.0.0.1", resolve);
    });
  }

  async close(): Promise<void> {
    this.#server.close();
    for (const socket of this.#sockets) socket.destroy();
    await this.#media?.stop();
  }

  addressOf(live: Live, line: StreamLine = "main"): string {
    return `rtmp://127.0.0.1:${settings.ingestPort}/${APP}/${keyOfLine(live, line)}`;
  }

  get mood(): IngestMood {
    return this.#mood;
  }
  set mood(mood: IngestMood) {
    this.#mood = mood;
    for (const socket of this.#sockets)
      if (mood === "closed") socket.destroy();
      else if (mood === "silent") socket.pause();
      else socket.resume();
  }

  /** As when a machine's line dies without a word. */
  cut(live: Live, line: StreamLine = "main"): void {
    this.#sessions.get(keyOfLine(live, line))?.socket.destroy();
  }

  /** What viewers of the live see: its own stream, or the one in reserve while that alone runs. */
  shownPush(liveId: string): Push | undefined {
    const ofLive = this.pushes.filter((push) => push.liveId === liveId && push.line !== "pure");
    const running = ofLive.filter(({ until }) => !until);
    return running.find(({ line }) => line === "main") ?? running[0] ?? ofLive.at(-1);
  }

  /** The last whole picture that came, at most some seconds old; nothing without a stream. */
  async picture(live: Live, line: StreamLine = "main"): Promise<Buffer | undefined> {
    const broadcast = this.#sessions.get(keyOfLine(live, line))?.broadcast;
    if (!broadcast) return undefined;
    const tags: Buffer[] = [];
    const once = listener("picture", (tag) => tags.push(tag));
    broadcast.postPlay(once);
    broadcast.donePlay(once);
    return firstPicture(Buffer.concat(tags));
  }

  #take(socket: Socket): void {
    if (this.#mood === "closed" || this.#mood === "full") {
      socket.destroy();
      return;
    }
    this.#sockets.add(socket);
    this.#distrust(socket);
    socket.on("close", () => this.#sockets.delete(socket));
    socket.on("error", () => socket.destroy());
    this.#media?.rtmpServer.handleRequest(socket);
    canBeSlow(socket, () => this.#mood);
    if (this.#mood === "silent") socket.pause();
  }

  /** Who sends much, or takes long, and publishes nothing is no push: his noise would fill the memory. */
  #distrust(socket: Socket): void {
    const begun = performance.now();
    const timer = setInterval(() => {
      const isLate = performance.now() - begun > LONGEST_GREETING && this.#mood !== "silent";
      if (socket.bytesRead > LARGEST_GREETING || isLate) socket.destroy();
    }, 100);
    this.#unproven.set(socket, timer);
    socket.on("close", () => clearInterval(timer));
  }

  #begin(session: RtmpSession): void {
    const { broadcast, socket } = session;
    clearInterval(this.#unproven.get(socket));
    // else the package reports the end of a push half a minute late
    broadcast.publishGraceMs = 0;
    const expected = session.streamApp === APP && this.#hooks.expecting(session.streamName);
    if (!expected || broadcast.publisher) {
      this.#hooks.refused(expected ? "another push is running" : "no live that has begun");
      socket.destroy();
      return;
    }

    const { live, line } = expected;
    const push: Push = {
      liveId: live.id,
      line,
      since: Date.now(),
      pictures: 0,
      keyPictures: 0,
      sounds: 0,
      bytes: 0,
      width: 0,
      height: 0,
      lastPicture: 0,
      longestSilence: 0,
    };
    const input = startRecording(this.folder, push);
    const tap = listener(session.id, (tag) => {
      input.write(tag);
      count(push, session, tag);
    });
    broadcast.postPlay(tap);
    this.#sessions.set(session.streamName, session);
    this.pushes.push(push);
    if (this.pushes.length > KEPT) this.pushes.shift();
    this.#hooks.changed(live, line, true);

    socket.once("close", () => {
      broadcast.donePlay(tap);
      input.end();
      push.until = Date.now();
      this.#sessions.delete(session.streamName);
      this.#hooks.changed(live, line, false);
    });
  }
}

function listener(id: string, sendBuffer: (tag: Buffer) => void): FlvListener {
  return { id: `kept-${id}`, ip: "", protocol: "flv", sendBuffer };
}

/**
 * An FLV tag: 11 bytes of head, of which the first is the kind; then kind of picture or sound and codec,
 * then 0 for the codec's own head.
 */
function count(push: Push, session: RtmpSession, tag: Buffer): void {
  push.bytes = session.inBytes;
  push.width = session.videoWidth;
  push.height = session.videoHeight;
  if (tag[12] === 0) return;
  if (tag[0] === 8) push.sounds++;
  if (tag[0] !== 9) return;
  const now = Date.now();
  push.pictures++;
  if (((tag[11] ?? 0) >> 4) % 8 === 1) push.keyPictures++;
  if (push.lastPicture) push.longestSilence = Math.max(push.longestSilence, now - push.lastPicture);
  push.lastPicture = now;
}
