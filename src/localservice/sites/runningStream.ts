/*
 * Turns the growing playlist of a push into one endless MP4 answer. Each request starts its own
 * ffmpeg, whose output goes straight to the viewer and which is killed when the request is
 * aborted.
 */
import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { Readable } from "node:stream";

import type { Context } from "hono";

import type { Ingest } from "#localservice/ingest.ts";
import { PLAYLIST, recordedFile } from "#localservice/recording.ts";

export const FILM = "film.mp4";

/**
 * A push from now on until it ends, as one film without an end. Chromium gives up most playlists that still grow.
 */
export const runningStream = (ingest: Ingest) => (c: Context) => {
  const playlist = ingest.folder + recordedFile(c.req.path.replace(FILM, PLAYLIST));
  if (!existsSync(playlist)) return c.notFound();
  // Streams are copied, not encoded again. A pipe cannot be rewound to complete a header, so the
  // MP4 is written in fragments.
  const ffmpeg = spawn(
    "ffmpeg",
    [
      ..."-v error -analyzeduration 200000 -live_start_index -3 -i".split(" "),
      playlist,
      ..."-c copy -bsf:a aac_adtstoasc".split(" "),
      ..."-movflags frag_keyframe+empty_moov+default_base_moof -f mp4 pipe:1".split(" "),
    ],
    { stdio: ["ignore", "pipe", "ignore"] },
  );
  // Without a listener, a failed start, such as a missing ffmpeg, would be thrown as an uncaught
  // error.
  ffmpeg.on("error", (error) => console.error("Viewers see no stream:", error.message));
  c.req.raw.signal.addEventListener("abort", () => ffmpeg.kill());
  return c.body(Readable.toWeb(ffmpeg.stdout) as ReadableStream, 200, {
    "Content-Type": "video/mp4",
  });
};
