/** How windows ask each other through main, which knows the windows and holds the open requests. */

/** Stands before the name of every channel of the relay and of main's own named operations. */
export const RELAY_PREFIX = "zdv-ipc-service";

/** Milliseconds until a request without an answer fails. */
export const REQUEST_TIMEOUT = 10_000;

export interface WindowRequest {
  /** What the asked window receives. */
  data?: unknown;
  /** Window type, and what chooses among several windows of it. */
  windowParams?: [type: string, selector?: Record<string, unknown>];
  /** The window with this contents id; wins over `windowParams`. */
  webContentsId?: number;
  /** A fresh one is made when it is missing. */
  requestId?: string;
  /** Milliseconds. */
  timeout?: number;
  /** The asked window is still to be opened and learns the request's id another way. */
  skipCheckWebContents?: boolean;
}
