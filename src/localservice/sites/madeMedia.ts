import { spawn } from "node:child_process";
import { existsSync, mkdirSync, renameSync } from "node:fs";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";

import { serveStatic } from "@hono/node-server/serve-static";
import { Hono } from "hono";
import { cors } from "hono/cors";

/** A film with transparent parts that is drawn picture by picture. */
export interface DrawnFilm {
  readonly seconds: number;
  readonly width: number;
  readonly height: number;
  /** The picture at that second, an SVG. */
  draw(time: number): string;
}

/** What ffmpeg is told, but for the file's name. */
type Recipe = string | DrawnFilm;

/** Pictures a second, and how large they are beside the drawing: it plays in a part of a window. */
const [RATE, SIZE] = [25, 0.5];
/** Light and warm, and not to be seen. */
const NOTHING = [243, 214, 196, 0];

/**
 * Sounds and films of the service's libraries, free of anybody's rights: each is made by ffmpeg from its
 * recipe when it is first asked for, and kept. They lie under `/made/LIBRARY/NAME`.
 */
export function madeMedia(
  folder: string,
  library: string,
  recipes: Readonly<Record<string, Recipe>>,
): Hono {
  const files = join(folder, "made", library);
  mkdirSync(files, { recursive: true });
  const making = new Map<string, Promise<void>>();
  const site = new Hono();
  const path = `/made/${library}/*`;
  site.use(path, cors({ origin: "*" }));
  site.get(path, async (c, next) => {
    const name = c.req.path.split("/").at(-1) ?? "";
    const recipe = Object.hasOwn(recipes, name) ? recipes[name] : undefined;
    if (!recipe) return c.notFound();
    const file = join(files, name);
    if (!existsSync(file)) {
      const made = making.get(name) ?? make(file, recipe).finally(() => making.delete(name));
      making.set(name, made);
      await made;
    }
    return next();
  });
  site.get(
    path,
    serveStatic({ root: files, rewriteRequestPath: (asked) => `/${asked.split("/").at(-1)}` }),
  );
  return site;
}

async function make(file: string, recipe: Recipe): Promise<void> {
  // whoever asks meanwhile gets no half a file
  const unfinished = file.replace(/(\.\w+)$/, ".new$1");
  const words = typeof recipe === "string" ? recipe : recipeOf(recipe);
  const ffmpeg = spawn("ffmpeg", ["-loglevel", "error", "-y", ...words.split(" "), unfinished], {
    stdio: ["pipe", "inherit", "inherit"],
  });
  const ended = new Promise<void>((resolve, reject) => {
    ffmpeg.on("error", reject);
    ffmpeg.on("exit", (code) =>
      code === 0 ? resolve() : reject(new Error(`ffmpeg ended with ${code}`)),
    );
  });
  const pictures = typeof recipe === "string" ? [] : picturesOf(recipe);
  await Promise.all([ended, pipeline(pictures, ffmpeg.stdin)]);
  renameSync(unfinished, file);
}

const sizeOf = ({ width, height }: DrawnFilm) => [width * SIZE, height * SIZE] as const;

const recipeOf = (film: DrawnFilm) =>
  `-f rawvideo -pix_fmt rgba -s ${sizeOf(film).join("x")} -r ${RATE} -i pipe:0 -c:v libvpx-vp9 -deadline realtime -cpu-used 8 -pix_fmt yuva420p -auto-alt-ref 0 -b:v 1M`;

async function* picturesOf(film: DrawnFilm): AsyncIterable<Buffer> {
  const { default: sharp } = await import("sharp"); // slow to load
  const [width, height] = sizeOf(film);
  for (let i = 0; i < film.seconds * RATE; i++) {
    const drawing = Buffer.from(film.draw(i / RATE));
    const picture = await sharp(drawing).resize(width, height).ensureAlpha().raw().toBuffer();
    // the film's colours are coarser than its edges: what lies beside them must not be black
    for (let at = 0; at < picture.length; at += 4)
      if (picture[at + 3] === 0) picture.set(NOTHING, at);
    yield picture;
  }
}
