/** The parts of the RTMP server package that the ingest uses; it comes without types. */
declare module "node-media-server" {
  import type { Socket } from "node:net";

  export interface Broadcast {
    publisher: RtmpSession | null;
    /** How long a lost publisher counts as still there. */
    publishGraceMs: number;
    /** Sends the present group of pictures at once, then all that comes. */
    postPlay(listener: FlvListener): string | null;
    donePlay(listener: FlvListener): void;
  }
  export interface RtmpSession {
    readonly id: string;
    readonly socket: Socket;
    readonly streamApp: string;
    readonly streamName: string;
    readonly broadcast: Broadcast;
    readonly videoWidth: number;
    readonly videoHeight: number;
    readonly inBytes: number;
  }
  export interface FlvListener {
    id: string;
    /** Empty: not counted as a player. */
    ip: "";
    protocol: "flv";
    /** The file's head or one whole tag. */
    sendBuffer(buffer: Buffer): void;
    endTime?: number;
  }

  export default class NodeMediaServer {
    constructor(config: { store?: { path: string } });
    readonly rtmpServer: { handleRequest(socket: Socket): void };
    on(event: "prePublish" | "postPublish", listener: (session: RtmpSession) => void): void;
    stop(): Promise<void>;
  }
}
declare module "node-media-server/src/core/logger.js" {
  const logger: { log(message: string, level?: string): void };
  export default logger;
}
