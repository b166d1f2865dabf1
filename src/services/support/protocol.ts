import type { DownloadFileState } from "#common/downloadTask.ts";
import type { Settings } from "#common/settings.ts";

/**
 * What the main process and the support process say to each other: each message is an envelope with a
 * line for the other's log, or with a record that has a type.
 */
export const EnvelopeType = { TEXT: "text", SCHEMA: "schema" } as const;
export type Envelope<Message> =
  | { type: typeof EnvelopeType.TEXT; data: string }
  | { type: typeof EnvelopeType.SCHEMA; data: Message };

/** From the support process to the main process. */
export const ChildMessageType = {
  /** Its server takes requests. */
  INIT_PORT: "INIT_PORT",
  /** Files of download tasks have changed their state. */
  EVENT_START_DOWNLOAD_FILE_CB: "EVENT_START_DOWNLOAD_FILE_CB",
} as const;

/** From the main process to the support process. */
export const MainMessageType = {
  /** Nobody sends it. */
  EXIT: "EXIT",
  EVENT_START_DOWNLOAD_FILE: "EVENT_START_DOWNLOAD_FILE",
  EVENT_STOP_DOWNLOAD_FILE: "EVENT_STOP_DOWNLOAD_FILE",
  HEART_DOWNLOAD_FILES_STATE: "HEART_DOWNLOAD_FILES_STATE",
  EVENT_CRASH_REPORT: "EVENT_CRASH_REPORT",
  START_UPLOAD_LOCAL_LOG: "START_UPLOAD_LOCAL_LOG",
} as const;

export interface FileReport {
  taskId: string;
  id: string;
  state: DownloadFileState;
}

/** One file of a task as the support process fetches it. */
export interface FileOrder {
  id: string;
  url: string;
  /** The folder. */
  targetPath: string;
}

export type ChildMessage =
  | { type: typeof ChildMessageType.INIT_PORT; data: { port?: number } }
  | { type: typeof ChildMessageType.EVENT_START_DOWNLOAD_FILE_CB; data: readonly FileReport[] };

export type MainMessage =
  | { type: typeof MainMessageType.EXIT }
  | {
      type:
        | typeof MainMessageType.EVENT_START_DOWNLOAD_FILE
        | typeof MainMessageType.EVENT_STOP_DOWNLOAD_FILE;
      data: { taskId: string; fileInfo: readonly FileOrder[] };
    }
  | {
      type: typeof MainMessageType.HEART_DOWNLOAD_FILES_STATE;
      data: { taskId: string; fileIdList: readonly string[] };
    }
  | { type: typeof MainMessageType.EVENT_CRASH_REPORT }
  | { type: typeof MainMessageType.START_UPLOAD_LOCAL_LOG; data: LogUpload };

/** With what the support process collects the logs. */
export interface LogUpload {
  LOGIN_ID: string;
  CURRENT_LIVE_ID: string;
  HOT_STREAM_IS_MAIN_STR: string;
  uploadFileList: readonly GatheredFile[];
}

export interface GatheredFile {
  rootPath: string;
  file: string;
}

/**
 * Ahead of all envelopes: what the support process must know before its modules are loaded. Its
 * environment holds nothing of ours but who it runs for.
 */
export interface FirstWords {
  settings: Settings;
  /** Where our own pages come from: no other page may ask its server. */
  pageOrigin: string;
  /** Whoever asks its server must know it. */
  key: string;
}

/** Nothing for what is no envelope; a text is read as JSON first. */
export function parseEnvelope<Message>(received: unknown): Envelope<Message> | undefined {
  try {
    const found: unknown = typeof received === "string" ? JSON.parse(received) : received;
    const { type } = Object(found) as { type?: unknown };
    const isEnvelope = type === EnvelopeType.TEXT || type === EnvelopeType.SCHEMA;
    return isEnvelope ? (found as Envelope<Message>) : undefined;
  } catch {
    return undefined;
  }
}

interface Channel {
  send?(message: unknown, done: (error: Error | null) => void): boolean;
  readonly connected: boolean;
}

/** `done` hears of a failure; nobody at the other end is one too. */
export function sendToProcess(
  message: ChildMessage | MainMessage | string,
  target: Channel | undefined,
  done: (error: Error | null) => void = () => {},
): void {
  const type = typeof message === "string" ? EnvelopeType.TEXT : EnvelopeType.SCHEMA;
  try {
    if (!target?.connected || !target.send) throw new Error("nobody is at the other end");
    target.send({ type, data: message }, done);
  } catch (error) {
    done(error as Error); // the channel closed just now
  }
}
