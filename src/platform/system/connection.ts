import { readdirSync, readFileSync, readlinkSync } from "node:fs";

/** A process's connection as the system lists it. */
export interface Connection {
  /** The ports of its two ends. */
  readonly from: number;
  readonly to: number;
  /** Bytes that the other side has not taken yet. */
  readonly queue: number;
  /** How often what it has not taken was sent again. */
  readonly repeated: number;
}

/**
 * The one over which a process sends; nothing where it has none, or the system does not say. That walks through all
 * connections of the machine, which takes some milliseconds.
 */
export function connectionOf(pid: number): Connection | undefined {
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
    const found = ownOf("tcp") ?? ownOf("tcp6");
    if (!found) return undefined;
    const [, here = "", there = "", , queues = "", , again = ""] = found;
    return {
      from: portIn(here),
      to: portIn(there),
      queue: parseInt(queues, 16),
      repeated: parseInt(again, 16),
    };
  } catch {
    return undefined; // it has just ended
  }
}

const CONNECTED = "01";
const portIn = (end: string) => parseInt(end.split(":")[1] ?? "", 16);
