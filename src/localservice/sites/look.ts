import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

import fields from "#localservice/pages/fields.js?raw";
import room from "#localservice/pages/room.svg?raw";

import look from "#localservice/pages/look.css?raw";

/** Read where it lies: the build leaves it out. */
export const FONT_PACKAGE = "@fontsource-variable/figtree";
const font = createRequire(import.meta.url).resolve(
  `${FONT_PACKAGE}/files/figtree-latin-wght-normal.woff2`,
);

const assets: Record<string, { type: string; body: () => string | Buffer<ArrayBuffer> }> = {
  "/look.css": { type: "text/css; charset=utf-8", body: () => look },
  "/fields.js": { type: "text/javascript; charset=utf-8", body: () => fields },
  "/room.svg": { type: "image/svg+xml", body: () => room },
  "/figures.woff2": { type: "font/woff2", body: () => readFileSync(font) },
};

/** What the service's pages share, under each of its names. */
export function lookAsset(path: string): Response | undefined {
  if (path === "/favicon.ico") return new Response(null, { status: 204 });
  const asset = assets[path];
  return asset && new Response(asset.body(), { headers: { "Content-Type": asset.type } });
}
