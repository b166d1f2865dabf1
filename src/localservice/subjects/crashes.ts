import { createWriteStream, mkdirSync } from "node:fs";
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";

import { Hono } from "hono";
import { sortBy } from "lodash-es";

import { settings } from "#common/settings.ts";
import { subject } from "#localservice/subject.ts";

const KEPT = 50;

/** What crashed processes of the program have left; their reports are among the records. */
const crashesSubject = subject({
  title: "Crashes",
  open({ folder }) {
    const dumps = join(folder, "minidumps");
    mkdirSync(dumps, { recursive: true });
    const site = new Hono();
    site.post("/minidump", async (c) => {
      const id = c.req.query("id") ?? "";
      if (!/^[\w-]+$/.test(id) || !c.req.raw.body) return c.json({ success: false }, 400);
      const body = Readable.fromWeb(c.req.raw.body as never);
      await pipeline(body, createWriteStream(join(dumps, `${id}.dmp`)));
      const old = sortBy(await readdir(dumps)).slice(0, -KEPT);
      await Promise.all(old.map((name) => rm(join(dumps, name), { force: true })));
      return c.json({ success: true });
    });
    return { sites: [[settings.minidumpAddress, site]] };
  },
});
export default crashesSubject;
