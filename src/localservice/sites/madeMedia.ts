import { spawn } from "node:child_process";
import { existsSync, mkdirSync, renameSync } from "node:fs";
import { join } from "node:path";

import { serveStatic } from "@hono/node-server/serve-static";
import { Hono } from "hono";
import { cors } from "hono/cors";

/**
 * Sounds and films of the service's libraries, free of anybody's rights: each is made by ffmpeg from its
 * recipe when it is first asked for, and kept. They lie under `/made/LIBRARY/NAME`.
 */
export function madeMedia(
  folder: string,
  library: string,
  recipes: Readonly<Record<string, string>>,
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

async function make(file: string, recipe: string): Promise<void> {
  // whoever asks meanwhile gets no half a file
  const unfinished = file.replace(/(\.\w+)$/, ".new$1");
  await new Promise<void>((resolve, reject) => {
    const ffmpeg = spawn("ffmpeg", ["-loglevel", "error", "-y", ...recipe.split(" "), unfinished], {
      stdio: ["ignore", "inherit", "inherit"],
    });
    ffmpeg.on("error", reject);
    ffmpeg.on("exit", (code) =>
      code === 0 ? resolve() : reject(new Error(`ffmpeg ended with ${code}`)),
    );
  });
  renameSync(unfinished, file);
}
