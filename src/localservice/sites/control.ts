import { Hono } from "hono";

import { settings } from "#common/settings.ts";
import type { CallLog } from "#localservice/callLog.ts";
import type { StreamLine } from "#localservice/lives.ts";
import controlPage from "#localservice/pages/control.html?raw";
import { playlistPath } from "#localservice/recording.ts";
import { keptStreams } from "#localservice/sites/keptStreams.ts";
import type { Records } from "#localservice/sites/records.ts";
import type { Service, SubjectSwitches } from "#localservice/subject.ts";
import type { OpenedSubjects } from "#localservice/subjects.ts";
import { shownLive } from "#localservice/subjects/lives.ts";

interface Parts {
  service: Service;
  /** Whoever knows it may do everything here. */
  key: string;
  codes: () => { code: string; account: string }[];
  log: CallLog;
  records: Records;
  subjects: OpenedSubjects;
}

/** What the service has seen. */
function views({ service, key, codes, log, records }: Parts) {
  const { accounts, faults, flood, ingest, lives, permissions, push } = service;
  return {
    state: () => ({
      accounts: accounts.all.map((one) => {
        const { password: _, ...rest } = one;
        return { ...rest, sessions: accounts.sessionsOf(one.id) };
      }),
      codes: codes(),
      lives: lives.all.toReversed().map((live) => shownLive(service, live)),
      pushes: ingest.pushes.toReversed().map((one) => ({
        ...one,
        // ffprobe and ffmpeg know no names under localhost
        recording: `http://127.0.0.1:${settings.servicePort}/${key}${playlistPath(one)}`,
      })),
      ingest: ingest.mood,
      faults: faults.waiting,
      callsPerSecond: flood.callsPerSecond,
      permissions: permissions.all,
      topics: push.topics,
    }),
    /** Calls newer than the number, oldest first. */
    calls: ({ since = 0 }: { since?: number }) => log.since(since),
    records: ({ kind }: { kind?: string }) =>
      records.last.filter((record) => !kind || record.kind === kind),
  };
}
/** Everything that can be made to happen or asked, by name; `tests/serviceControl.ts` calls it by these types. */
export type Switches = SubjectSwitches & ReturnType<typeof views>;

/**
 * The control page and, for tests, its switches: `POST /KEY/switch/NAME` with JSON. Every user of this machine can
 * ask here, and a foreign page in his browser too, but only who started the service has read the key.
 */
export function controlSite(parts: Parts): Hono {
  const { key, service } = parts;
  const site = new Hono({ strict: false }).basePath("/:key");
  site.use("*", async (c, next) => {
    const { seals } = service;
    // their seals are compared, which tells nobody how much of his guess is right
    if (!seals.holds(seals.of("control", c.req.param("key") ?? ""), "control", key))
      return c.notFound();
    await next();
    c.header("Referrer-Policy", "no-referrer");
    return undefined;
  });

  const switches = { ...parts.subjects.switches, ...views(parts) } as Record<
    string,
    (argument: unknown) => unknown
  >;

  // its own addresses begin behind the slash
  site.get("/", (c) =>
    c.req.url.endsWith("/") ? c.html(controlPage) : c.redirect(`${c.req.url}/`),
  );
  site.get("/subjects", (c) =>
    c.json({ subjects: parts.subjects.buttons, documents: service.documents.names }),
  );
  site.get("/picture/:liveId/:line?", async (c) => {
    const live = service.lives.byId(c.req.param("liveId"));
    const line = c.req.param("line") as StreamLine | undefined;
    const picture = live && (await service.ingest.picture(live, line));
    return picture?.length
      ? c.body(new Uint8Array(picture), 200, { "Content-Type": "image/jpeg" })
      : c.notFound();
  });
  site.get("/watch/:liveId/stream/*", keptStreams(service.ingest));
  site.post("/switch/:name", async (c) => {
    const name = c.req.param("name");
    if (!Object.hasOwn(switches, name)) return c.json({ error: `no switch ${name}` }, 404);
    try {
      return c.json((await switches[name]!(await c.req.json())) ?? null);
    } catch (error) {
      return c.json({ error: (error as Error).message }, 400);
    }
  });
  return site;
}
