import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

import { sharedScripts } from "#localservice/modules.ts";
import fields from "#localservice/pages/fields.js?raw";

import look from "#localservice/pages/look.css?raw";

/** Read where it lies: the build leaves it out. */
export const FONT_PACKAGE = "@fontsource-variable/figtree";
const font = createRequire(import.meta.url).resolve(
  `${FONT_PACKAGE}/files/figtree-latin-wght-normal.woff2`,
);

const drawings = import.meta.glob<string>("../pages/art/*.svg", {
  query: "?raw",
  import: "default",
  eager: true,
});

/** One of the drawings that pages show, as its text. */
export const drawing = (name: string): string => drawings[`../pages/art/${name}.svg`] ?? "";

const SCRIPT = "text/javascript; charset=utf-8";
const assets: Record<string, { type: string; body: () => string | Buffer<ArrayBuffer> }> = {
  "/look.css": { type: "text/css; charset=utf-8", body: () => look },
  "/fields.js": { type: SCRIPT, body: () => fields },
  "/figures.woff2": { type: "font/woff2", body: () => readFileSync(font) },
  ...Object.fromEntries(
    sharedScripts.map(([path, text]) => [`/modules/${path}`, { type: SCRIPT, body: () => text }]),
  ),
  ...Object.fromEntries(
    Object.entries(drawings).map(([path, text]) => [
      path.replace("../pages", ""),
      { type: "image/svg+xml", body: () => text },
    ]),
  ),
};

/** What the service's pages share, under each of its names. */
export function lookAsset(path: string): Response | undefined {
  if (path === "/favicon.ico") return new Response(null, { status: 204 });
  const asset = assets[path];
  return asset && new Response(asset.body(), { headers: { "Content-Type": asset.type } });
}
