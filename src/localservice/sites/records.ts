import { appendFileSync, mkdirSync, renameSync, statSync } from "node:fs";
import { join } from "node:path";

import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { cors } from "hono/cors";

import analyticsScript from "#localservice/pages/analytics.js?raw";
import { readRecord, type ToldEvent } from "#localservice/sites/recordForms.ts";

export interface ReceivedRecord {
  /** Milliseconds since 1970. */
  time: number;
  /** Which of the trackers. */
  kind: string;
  path: string;
  /** Parsed where it is JSON, a form or such a query. */
  content: unknown;
  /** What the content tells, where it is in a tracker's form. */
  events: readonly ToldEvent[];
}

const KEPT = 1000;
/** Bytes of one record: a crash comes with its dump. */
const LARGEST = 32 * 1024 * 1024;
/** Bytes of a file; the one before it stays too. */
const FULL = 10 * 1024 * 1024;

/** Takes whatever the program's trackers send: the last ones for the control page, more in `records/KIND.jsonl`. */
export class Records {
  readonly #folder: string;
  readonly #last: ReceivedRecord[] = [];

  constructor(folder: string) {
    this.#folder = join(folder, "records");
    mkdirSync(this.#folder, { recursive: true });
  }

  /** Newest last. */
  get last(): readonly ReceivedRecord[] {
    return this.#last;
  }

  add(kind: string, path: string, content: unknown): void {
    const events = eventsOf(path, content);
    const record: ReceivedRecord = { time: Date.now(), kind, path, content, events };
    this.#last.push(record);
    if (this.#last.length > KEPT) this.#last.shift();
    const file = join(this.#folder, `${kind}.jsonl`);
    appendFileSync(file, `${JSON.stringify(record)}\n`);
    if (statSync(file).size > FULL) renameSync(file, join(this.#folder, `${kind}.before.jsonl`));
  }

  site(kind: string): Hono {
    const site = new Hono();
    // beacons come with the credentials of the page that sends them
    site.use(cors({ origin: (origin) => origin, credentials: true }));
    site.get("/script/analytics.js", (c) =>
      c.body(analyticsScript, 200, { "Content-Type": "text/javascript; charset=utf-8" }),
    );
    site.all("*", bodyLimit({ maxSize: LARGEST }), async (c) => {
      const body = c.req.method === "GET" ? "" : await c.req.text();
      this.add(kind, c.req.path, body ? contentOf(body) : c.req.query());
      return c.json({ success: true });
    });
    return site;
  }
}

function eventsOf(path: string, content: unknown): ToldEvent[] {
  try {
    return readRecord(path, content);
  } catch {
    return []; // it stays to be seen as it came
  }
}

function contentOf(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return /^[\w.-]+=/.test(text) ? Object.fromEntries(new URLSearchParams(text)) : text;
  }
}
