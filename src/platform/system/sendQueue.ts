import { connectionOf } from "#platform/system/connection.ts";

export interface SendQueue {
  /** Bytes that the other side has not taken yet. */
  readonly bytes: number;
  /** It takes nothing at all: what was sent is sent again and again. */
  readonly isCut: boolean;
}

/**
 * What the system still holds of all that a process has sent over its connection. That tells whose fault it is
 * when nothing leaves: the line's, or the sender's. Nothing where the system does not say.
 */
export function sendQueue(pid: number): SendQueue | undefined {
  const connection = connectionOf(pid);
  return connection && { bytes: connection.queue, isCut: connection.repeated > 0 };
}
