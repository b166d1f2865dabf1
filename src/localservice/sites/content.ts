import { Hono } from "hono";
import { cors } from "hono/cors";

import type { Documents } from "#localservice/documents.ts";
import { moduleFile } from "#localservice/modules.ts";
import antiBotScript from "#localservice/pages/security.js?raw";
import { textAnswer } from "#localservice/sites/look.ts";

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

  site.get("/script/security.js", (c) => textAnswer(c.req.path, antiBotScript));
  site.get("/script/auto-login.js", (c) => textAnswer(c.req.path, ""));

  site.get(
    "/modules/:name/:version/:path{.+}",
    (c) => moduleFile(c.req.param("name"), c.req.param("path")) ?? c.notFound(),
  );
  return site;
}
