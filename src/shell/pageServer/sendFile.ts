import { open } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { pipeline } from "node:stream/promises";

import mime from "mime";

/** Packed materials are handed over as they are. */
const BYTES = /\.(mai|tmai|zip)$/i;

/** Answers with a file's bytes, or with the part that a player asks for. */
export async function sendFile(
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
  { lasting = false } = {},
): Promise<void> {
  const file = await open(path).catch(() => undefined);
  const stat = await file?.stat();
  if (!file || !stat?.isFile()) {
    await file?.close();
    response.writeHead(404, { "Content-Type": "text/html" }).end();
    return;
  }
  const headers = {
    "Content-Type": BYTES.test(path)
      ? "application/octet-stream"
      : (mime.getType(path) ?? "text/html"),
    "Cache-Control": lasting ? "public, max-age=31536000, immutable" : "no-cache",
    "Accept-Ranges": "bytes",
  };
  const range = readRange(request.headers.range, stat.size);
  if (range === "unsatisfiable") {
    await file.close();
    response.writeHead(416, { "Content-Range": `bytes */${stat.size}` }).end();
    return;
  }
  const { start, end } = range ?? { start: 0, end: stat.size - 1 };
  response.writeHead(range ? 206 : 200, {
    ...headers,
    "Content-Length": end - start + 1,
    ...(range && { "Content-Range": `bytes ${start}-${end}/${stat.size}` }),
  });
  if (request.method === "HEAD" || stat.size === 0) {
    await file.close();
    response.end();
    return;
  }
  // a player that has enough of a file goes away in the middle
  await pipeline(file.createReadStream({ start, end }), response).catch(() => {});
}

/** The first range of a `Range` header; nothing when the whole file is wanted. */
export function readRange(
  header: string | undefined,
  size: number,
): { start: number; end: number } | "unsatisfiable" | undefined {
  const [, from, to] = /^bytes=(\d*)-(\d*)/.exec(header ?? "") ?? [];
  if (from === undefined || (from === "" && to === "")) return undefined;
  const start = from === "" ? Math.max(0, size - Number(to)) : Number(from);
  const end = from === "" || to === "" ? size - 1 : Math.min(Number(to), size - 1);
  return start > end ? "unsatisfiable" : { start, end };
}
