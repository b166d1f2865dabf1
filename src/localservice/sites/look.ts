/*
 * Gathers the style sheet, scripts and drawings that pages share into one map when the module
 * loads, and answers requests from it. `lookAsset` finds a text by its path, and `textAnswer`
 * gives it a content type by its ending. The font is binary, so it stays out of the map and is
 * read from disk at each request.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

import fields from "#localservice/pages/fields.js?raw";

import look from "#localservice/pages/look.css?raw";

/** Read where it lies: the build leaves it out. */
export const FONT_PACKAGE = "@fontsource-variable/figtree";
const font = createRequire(import.meta.url).resolve(
  `${FONT_PACKAGE}/files/figtree-latin-wght-normal.woff2`,
);

/**
 * The keys keep the pattern's relative form, such as `../pages/art/room.svg`; `drawing` and
 * `lookTexts` rely on it.
 */
const drawings = import.meta.glob<string>("../pages/art/*.svg", {
  query: "?raw",
  import: "default",
  eager: true,
});
const scripts = import.meta.glob<string>("../modules/*.js", {
  query: "?raw",
  import: "default",
  eager: true,
});

/** One of the drawings that pages show, as its text. */
export const drawing = (name: string): string => drawings[`../pages/art/${name}.svg`] ?? "";

/** What the service's pages share, by path: `/art/room.svg`, `/modules/frame.js`. */
export const lookTexts: ReadonlyMap<string, string> = new Map([
  ["/look.css", look],
  ["/fields.js", fields],
  ...Object.entries({ ...drawings, ...scripts }).map(
    ([path, text]) => [path.replace(/^\.\.(\/pages)?/, ""), text] as const,
  ),
]);

const types: Record<string, string> = {
  css: "text/css; charset=utf-8",
  html: "text/html; charset=utf-8",
  js: "text/javascript; charset=utf-8",
  svg: "image/svg+xml",
};

export function textAnswer(path: string, text: string): Response {
  // An unknown ending, or a path without a dot, goes out as plain text.
  const type = types[path.split(".").at(-1) ?? ""] ?? "text/plain";
  return new Response(text, { headers: { "Content-Type": type } });
}

/** Under each of the service's names. */
export function lookAsset(path: string): Response | undefined {
  if (path === "/favicon.ico") return new Response(null, { status: 204 });
  if (path === "/figures.woff2")
    return new Response(readFileSync(font), { headers: { "Content-Type": "font/woff2" } });
  const text = lookTexts.get(path);
  // Compared with undefined because an empty text is still an answer.
  return text === undefined ? undefined : textAnswer(path, text);
}
