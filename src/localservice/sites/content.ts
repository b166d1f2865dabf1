import { Hono } from "hono";
import { cors } from "hono/cors";

import type { Documents } from "#localservice/documents.ts";
import { moduleFile } from "#localservice/modules.ts";
import antiBotScript from "#localservice/pages/security.js?raw";

const types: Record<string, string> = {
  css: "text/css; charset=utf-8",
  html: "text/html; charset=utf-8",
  js: "text/javascript; charset=utf-8",
  svg: "image/svg+xml",
};

function fileAnswer(path: string): Response {
  const type = types[path.split(".").at(-1) ?? ""] ?? "text/plain";
  const text = moduleFile(path);
  return new Response(text, {
    status: text === undefined ? 404 : 200,
    headers: { "Content-Type": type },
  });
}

/** The content network: configuration documents in each of their addresses' forms, scripts, page modules. */
export function contentSite(documents: Documents): Hono {
  const site = new Hono();
  // documents are for every page; the host's own answers, which are served beside them, are not
  for (const path of ["/qv3/*", "/api/*", "/core/*"])
    site.use(path, cors({ origin: (origin) => origin, credentials: true }));

  const answer = (id: string) => {
    const document = documents.byId(id);
    return document === undefined
      ? Response.json({ error: "no such document" }, { status: 404 })
      : Response.json(document);
  };
  site.get("/qv3/v2/api/:environment{pre|online}/config/:file", (c) =>
    answer(c.req.param("file").replace(/\.js$/, "")),
  );
  site.get("/api/data/v2/:file", (c) => answer(c.req.param("file").replace(/\.js$/, "")));
  site.get("/core/data/dataEntityMock.do", (c) => answer(c.req.query("id") ?? ""));

  site.get("/script/security.js", (c) =>
    c.body(antiBotScript, 200, { "Content-Type": types["js"]! }),
  );
  site.get("/script/auto-login.js", (c) => c.body("", 200, { "Content-Type": types["js"]! }));

  site.get("/modules/:version/:path{.+}", (c) => fileAnswer(c.req.param("path")));
  return site;
}
