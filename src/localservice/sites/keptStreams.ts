import { serveStatic } from "@hono/node-server/serve-static";

import type { Ingest } from "#localservice/ingest.ts";
import { PLAYLIST } from "#localservice/recording.ts";

/** The last minutes of each push, under `/watch/LIVE/stream/PUSH/`. */
export function keptStreams(ingest: Ingest) {
  return serveStatic({
    root: ingest.folder,
    rewriteRequestPath: (path) => path.replace("/watch", "").replace("/stream", ""),
    onFound: (path, c) => {
      c.header("Cache-Control", path.endsWith(PLAYLIST) ? "no-store" : "max-age=600");
    },
  });
}
