import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";

/** Files by name: their bytes, and how many milliseconds each tenth of them takes. */
export type ServedFiles = Record<string, { content: Buffer; pace?: number }>;

/** An origin of files that may be slow or lack them, and can go on in the middle. */
export async function serveFiles(files: ServedFiles) {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    const name = (request.url ?? "").slice(1).replace(/\?.*/, "");
    const file = files[name];
    asked.push(`${name} ${request.headers.range ?? ""}`.trim());
    if (!file) {
      response.writeHead(404).end();
      return;
    }
    const from = Number(/^bytes=(\d+)-/.exec(request.headers.range ?? "")?.[1] ?? 0);
    const { length } = file.content;
    response.writeHead(from > 0 ? 206 : 200, {
      ETag: `"${name}"`,
      "Content-Length": length - from,
      ...(from > 0 && { "Content-Range": `bytes ${from}-${length - 1}/${length}` }),
    });
    void send(response, file.content.subarray(from), length / 10, file.pace ?? 0);
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return {
    /** Every request so far, with the range that it asked for. */
    asked,
    address: (name: string) => `http://127.0.0.1:${port}/${name}`,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

async function send(response: ServerResponse, rest: Buffer, step: number, pace: number) {
  for (let at = 0; at < rest.length && !response.destroyed; at += step) {
    response.write(rest.subarray(at, at + step));
    await sleep(pace);
  }
  response.end();
}
