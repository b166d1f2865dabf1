import { createWriteStream } from "node:fs";
import { mkdir, readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { Readable, Transform } from "node:stream";
import { pipeline } from "node:stream/promises";
import { setTimeout as sleep } from "node:timers/promises";

/**
 * A remote file on its way to the disk. What has come of it lies beside its place until all is there, so
 * that nobody takes half a file for a whole one, and the next try goes on from there.
 */
export interface ResumedDownload {
  address: string;
  path: string;
  signal?: AbortSignal;
  /** 4 when absent. */
  tries?: number;
  headers?: Readonly<Record<string, string>>;
  onProgress?(received: number, total: number): void;
  /** Sees the whole file before it takes its place; what it throws ends the download. */
  check?(part: string): Promise<void>;
}

const BETWEEN = 1000;
/** So long may the other side say nothing. */
const SILENCE = 60_000;

/** The other side has answered, and what it said will not change by asking again. */
class Refusal extends Error {}

export async function downloadFile(download: ResumedDownload): Promise<void> {
  const { path, signal, check, tries = 4 } = download;
  const part = `${path}.part`;
  await mkdir(dirname(path), { recursive: true });
  for (let attempt = 1; ; attempt++) {
    try {
      await fetchRest(download, part);
      break;
    } catch (error) {
      if (isDiskFull(error)) {
        await forget(part); // the host needs the room, and another try would find none either
        throw error;
      }
      if (signal?.aborted || error instanceof Refusal || attempt === tries) throw error;
      await sleep(BETWEEN * attempt, undefined, { signal });
    }
  }
  try {
    await check?.(part);
  } catch (error) {
    await forget(part); // the next try begins anew
    throw error;
  }
  await rename(part, path);
  await rm(tagFile(part), { force: true });
}

const isDiskFull = (error: unknown) =>
  ["ENOSPC", "EDQUOT"].includes(String((error as NodeJS.ErrnoException).code));

const tagFile = (part: string) => `${part}.tag`;

async function forget(part: string): Promise<void> {
  await Promise.all([part, tagFile(part)].map((file) => rm(file, { force: true })));
}

async function fetchRest(
  { address, signal, headers, onProgress }: ResumedDownload,
  part: string,
): Promise<void> {
  const tag = await readFile(tagFile(part), "utf8").catch(() => "");
  const there = tag ? ((await stat(part).catch(() => undefined))?.size ?? 0) : 0;
  const silence = new AbortController();
  const patience = setTimeout(() => silence.abort(new Error("no answer")), SILENCE);
  try {
    const response = await fetch(address, {
      headers: {
        "Accept-Encoding": "identity", // a packed file has another length, and no middle
        ...headers,
        ...(there > 0 && { Range: `bytes=${there}-`, "If-Range": tag }),
      },
      signal: signal ? AbortSignal.any([signal, silence.signal]) : silence.signal,
    });
    const range = /^bytes (\d+)-\d+\/(\d+)/.exec(response.headers.get("content-range") ?? "");
    const goesOn =
      response.status === 206 && Number(range?.[1]) === there && tagOf(response) === tag;
    if (there > 0 && !goesOn && response.status !== 200) {
      // the file is another one by now, or the server cannot continue it
      await response.body?.cancel();
      await forget(part);
      throw new Error(`cannot be continued: ${response.status}`);
    }
    if (!response.ok) {
      await response.body?.cancel();
      const answer = `answered with ${response.status}`;
      throw response.status < 500 ? new Refusal(answer) : new Error(answer);
    }

    await writeFile(tagFile(part), tagOf(response));
    let received = goesOn ? there : 0;
    const length = Number(response.headers.get("content-length") ?? 0);
    const isPacked = response.headers.has("content-encoding"); // all the same
    const total = isPacked ? 0 : Number(range?.[2] ?? length);
    const count = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        received += chunk.length;
        patience.refresh();
        onProgress?.(received, total);
        done(null, chunk);
      },
    });
    const body = response.body ? Readable.fromWeb(response.body) : Readable.from([]);
    // all of it is on the disk before it gets its name: a power cut would leave an empty file for a whole one
    const file = createWriteStream(part, { flags: goesOn ? "a" : "w", flush: true });
    await pipeline(body, count, file);
    if (total > 0 && received !== total)
      throw new Error(`broke off at ${received} of ${total} bytes`);
  } finally {
    clearTimeout(patience);
  }
}

/** By it a server knows that the file is still the same; without one a download begins anew. */
function tagOf({ headers }: Response): string {
  const tag = headers.get("etag") ?? "";
  return tag.startsWith("W/") ? "" : tag;
}
