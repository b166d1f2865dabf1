import { readdirSync, readFileSync, readlinkSync } from "node:fs";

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
  try {
    const folder = `/proc/${pid}/fd`;
    const own = new Set(readdirSync(folder).map((file) => readlinkSync(`${folder}/${file}`)));
    const ownOf = (kind: string) =>
      readFileSync(`/proc/${pid}/net/${kind}`, "utf8")
        .split("\n")
        .map((line) => line.trim().split(/\s+/))
        .find(
          ([, , , state, , , , , , node]) => state === CONNECTED && own.has(`socket:[${node}]`),
        );
    const connection = ownOf("tcp") ?? ownOf("tcp6");
    if (!connection) return undefined;
    const [, , , , queues = "", , again = ""] = connection;
    return { bytes: parseInt(queues, 16), isCut: parseInt(again, 16) > 0 };
  } catch {
    return undefined; // it has just ended
  }
}

const CONNECTED = "01";
