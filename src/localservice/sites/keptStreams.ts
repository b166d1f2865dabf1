import { serveStatic } from "@hono/node-server/serve-static";

import type { Ingest } from "#localservice/ingest.ts";
import { recordedFile } from "#localservice/recording.ts";

/** The last minutes of each push, under `/watch/LIVE/stream/PUSH/`. */
export function keptStreams(ingest: Ingest) {
  return serveStatic({
    root: ingest.folder,
    rewriteRequestPath: recordedFile,
    onFound: (path, c) => {
      c.header("Cache-Control", path.endsWith(".m3u8") ? "no-store" : "max-age=600");
    },
  });
}
