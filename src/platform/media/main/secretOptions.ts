import { randomUUID } from "node:crypto";
import { closeSync, openSync, rmSync, writeSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Where ffmpeg sends to, in two parts: any user of the machine can read a command line. */
export interface PushTarget {
  readonly address: string;
  /** ffmpeg's options that hold the stream's key. */
  readonly secrets: Readonly<Record<string, string>>;
}

/** Server, application (with its instance) and stream. */
const RTMP = /^(rtmp\w*:\/\/[^/]+)\/([^/]+(?:\/[^/:]+(?=\/))?)\/([^\r\n]+)$/;
/** ffmpeg reads no longer line of options; in an address it cuts the key at nearly the same place. */
const LONGEST_KEY = 980;

/**
 * Nothing for a key that ffmpeg could not send whole. A name and password before the server stay in its
 * address: ffmpeg has no option for them, and only it can answer the question with which the server asks.
 */
export function pushTarget(address: string): PushTarget | undefined {
  const [, server, rtmp_app, rtmp_playpath] = RTMP.exec(address) ?? [];
  if (!server || !rtmp_app || !rtmp_playpath) return { address, secrets: {} };
  if (Buffer.byteLength(rtmp_playpath) > LONGEST_KEY) return undefined;
  return { address: server, secrets: { rtmp_app, rtmp_playpath } };
}

/** A file without a name that only a process to which it is handed can read. Completes with `use`. */
export function withSecretFile<Result>(
  secrets: Readonly<Record<string, string>>,
  use: (file: number) => Result,
): Result {
  const path = join(tmpdir(), `workbench-${randomUUID()}`);
  const file = openSync(path, "wx+", 0o600);
  try {
    rmSync(path);
    const lines = Object.entries(secrets).map(([name, value]) => `${name}=${value}\n`);
    writeSync(file, lines.join(""));
    return use(file);
  } finally {
    closeSync(file);
  }
}
