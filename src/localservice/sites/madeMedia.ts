import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from "node:fs";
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

/** A film that comes a little nearer to one drawing and goes back, so that its end is its beginning. */
export interface NearingFilm {
  readonly seconds: number;
  readonly width: number;
  readonly height: number;
  /** An SVG. */
  readonly drawn: string;
}

/** A text is what ffmpeg is told, but for the file's name. */
type Recipe = string | DrawnFilm | NearingFilm;

/** Pictures a second, and how large they are beside the drawing: it plays in a part of a window. */
const [RATE, SIZE] = [25, 0.5];
/** What a film slowly comes nearer to is drawn so much larger, or it would come in steps. */
const [SLOW_RATE, FINER] = [15, 2];
/** Light and warm, and not to be seen. */
const NOTHING = [243, 214, 196, 0];

/**
 * Sounds and films of the service's libraries, free of anybody's rights: each is made by ffmpeg from its
 * recipe when it is first asked for, and kept until that is another one. They lie under `/made/LIBRARY/NAME`.
 */
export function madeMedia(
  folder: string,
  library: string,
  recipes: Readonly<Record<string, Recipe>>,
): Hono {
  const files = join(folder, "made", library);
  mkdirSync(files, { recursive: true });
  const kept = new Map(
    Object.entries(recipes).map(([name, recipe]) => [name, `${digest(recipe)}-${name}`]),
  );
  const current = new Set(kept.values());
  for (const old of readdirSync(files)) if (!current.has(old)) rmSync(join(files, old));
  const making = new Map<string, Promise<void>>();
  const site = new Hono();
  const path = `/made/${library}/*`;
  site.use(path, cors({ origin: "*" }));
  site.get(path, async (c, next) => {
    const name = c.req.path.split("/").at(-1) ?? "";
    const recipe = Object.hasOwn(recipes, name) ? recipes[name] : undefined;
    if (!recipe) return c.notFound();
    const file = join(files, kept.get(name) ?? name);
    if (!existsSync(file)) {
      const made = making.get(name) ?? make(file, recipe).finally(() => making.delete(name));
      making.set(name, made);
      await made;
    }
    return next();
  });
  site.get(
    path,
    serveStatic({
      root: files,
      rewriteRequestPath: (asked) => `/${kept.get(asked.split("/").at(-1) ?? "")}`,
    }),
  );
  return site;
}

/** Of a film that is drawn one of its pictures stands for all. */
function digest(recipe: Recipe): string {
  const told = typeof recipe === "object" && "draw" in recipe ? recipe.draw(1) : "";
  const words = wordsFor(recipe) + JSON.stringify(recipe) + told;
  return createHash("sha1").update(words).digest("hex").slice(0, 12);
}

async function make(file: string, recipe: Recipe): Promise<void> {
  // whoever asks meanwhile gets no half a file
  const unfinished = file.replace(/(\.\w+)$/, ".new$1");
  const words = wordsFor(recipe);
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

function wordsFor(recipe: Recipe): string {
  if (typeof recipe === "string") return recipe;
  if ("draw" in recipe)
    return `-f rawvideo -pix_fmt rgba -s ${sizeOf(recipe).join("x")} -r ${RATE} -i pipe:0 -c:v libvpx-vp9 -deadline realtime -cpu-used 8 -pix_fmt yuva420p -auto-alt-ref 0 -b:v 1M`;
  const { seconds, width, height } = recipe;
  const pictures = seconds * SLOW_RATE;
  const near = `1.05-0.05*cos(2*PI*on/${pictures})`;
  const [x, y] = ["iw/2-iw/zoom/2", "ih/2-ih/zoom/2"];
  return `-f rawvideo -pix_fmt rgba -s ${width * FINER}x${height * FINER} -i pipe:0 -vf zoompan=z=${near}:x=${x}:y=${y}:d=${pictures}:s=${width}x${height}:fps=${SLOW_RATE} -c:v libx264 -preset veryfast -pix_fmt yuv420p`;
}

async function* picturesOf(film: DrawnFilm | NearingFilm): AsyncIterable<Buffer> {
  const { default: sharp } = await import("sharp"); // slow to load
  if ("drawn" in film) {
    const drawing = sharp(Buffer.from(film.drawn), { density: 72 * FINER });
    yield drawing
      .resize(film.width * FINER, film.height * FINER)
      .ensureAlpha()
      .raw()
      .toBuffer();
    return;
  }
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
