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
  codes: () => { code: string; account: string }[];
  log: CallLog;
  records: Records;
  subjects: OpenedSubjects;
}

/** What the service has seen. */
function views({ service, codes, log, records }: Parts) {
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
        recording: `http://127.0.0.1:${settings.servicePort}${playlistPath(one)}`,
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

/** The control page and, for tests, its switches: `POST /switch/NAME` with JSON. */
export function controlSite(parts: Parts): Hono {
  const site = new Hono();
  const switches = { ...parts.subjects.switches, ...views(parts) } as Record<
    string,
    (argument: unknown) => unknown
  >;

  site.get("/", (c) => c.html(controlPage));
  site.get("/subjects", (c) =>
    c.json({ subjects: parts.subjects.buttons, documents: parts.service.documents.names }),
  );
  // a page of another site could show them as its own pictures
  site.use("/picture/*", async (c, next) =>
    /^(same|cross)-site$/.test(c.req.header("Sec-Fetch-Site") ?? "") ? c.notFound() : next(),
  );
  site.get("/picture/:liveId/:line?", async (c) => {
    const live = parts.service.lives.byId(c.req.param("liveId"));
    const line = c.req.param("line") as StreamLine | undefined;
    const picture = live && (await parts.service.ingest.picture(live, line));
    return picture?.length
      ? c.body(new Uint8Array(picture), 200, { "Content-Type": "image/jpeg" })
      : c.notFound();
  });
  site.get("/watch/:liveId/stream/*", keptStreams(parts.service.ingest));
  site.post("/switch/:name", async (c) => {
    // other sites' pages can send forms here, but not JSON
    if (c.req.header("Content-Type") !== "application/json")
      return c.json({ error: "not JSON" }, 415);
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
