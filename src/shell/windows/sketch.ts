import type { ServerResponse } from "node:http";

/**
 * What a window shows from the click that opens it until its page is there: the program's ground and
 * the window's name where the page will write it.
 */
export const GROUND = { r: 0x2a, g: 0x28, b: 0x26 };

/** Where the page server has a page without content, for windows that wait for their use. */
export const EMPTY_PAGE = "/empty.html";
const EMPTY_DOCUMENT = `<!doctype html><meta charset="utf-8"><style>
  html { background: #2a2826; color-scheme: dark }
  body { height: 100vh; margin: 0 }
</style>`;

/**
 * `page`: the document of a plain window. What it shares with all others is fetched and compiled while the
 * window waits: the next page runs in the same process and finds it there.
 */
export function emptyPage(page: string): (response: ServerResponse) => void {
  const shared = page.match(/<link [^>]*>/g) ?? [];
  const document = EMPTY_DOCUMENT + shared.join("");
  return (response) => {
    response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(document);
  };
}

const HEAD = `margin: 0; padding: 0 20px; color: #f5efe9; cursor: default; user-select: none;
  font: 600 16px/48px Figures, 'Noto Sans CJK SC', sans-serif`;

export function sketchOf(title: string | undefined): string {
  const name = (title ?? "").trim().replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  return `<div style="box-sizing: border-box; height: 100%; border: 1px solid #3e3b39">
    <h1 style="${HEAD}" data-drag>${name}</h1></div>`;
}
