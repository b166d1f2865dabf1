import type { Server } from "node:http";

import { createAdaptorServer, type HttpBindings } from "@hono/node-server";
import { type Context, Hono } from "hono";
import { cors } from "hono/cors";

import { processAlive } from "#platform/system/processes.ts";
import { holdsKey } from "#platform/system/startKey.ts";
import type { DownloadCache } from "#support/downloadCache.ts";
import type { ProcessHealthHandle } from "#support/processHealth.ts";
import type { SupportLog } from "#support/supportLog.ts";
import { DEFAULT_LOG_LIMIT, type SupportStore } from "#support/supportStore.ts";
import { HealthProcessType } from "#telemetry/healthReport.ts";

const FIRST_PORT = 18990;
const CLOSE_WITHIN = 3000;

export interface ServerParts {
  /** Where the program's own pages come from. */
  pageOrigin: string;
  /** Who does not know it gets no answer. */
  key: string;
  store: SupportStore;
  health: ProcessHealthHandle;
  cache: DownloadCache;
  /** Who is signed in has changed, or how much may be uploaded. */
  onIdentity(fields: Readonly<Record<string, string>>): void;
  onCookie(): void;
  log: SupportLog;
}

/** Answers the main process and the program's own pages, and nobody else. */
export class SupportServer {
  readonly #log: SupportLog;
  readonly #server: Server;

  constructor(parts: ServerParts) {
    this.#log = parts.log;
    this.#log.info("--- create SupportServer class ---");
    this.#server = createAdaptorServer({ fetch: routesOf(parts).fetch }) as Server;
  }

  /** The port that it got: the first free one from the usual one downwards. Nothing without any. */
  async start(): Promise<number | undefined> {
    for (let port = FIRST_PORT; port > 0; port--) {
      if (await this.#listen(port)) {
        this.#server.on("error", (error) => this.#log.info("server error ", error));
        this.#server.on("close", () => this.#log.info("server close"));
        return port;
      }
      this.#log.info("httpserver currentPort ", port);
    }
    this.#log.info(`[Server started fail port]${FIRST_PORT}`);
    return undefined;
  }

  /** Whether it was closed in time. */
  stop(): Promise<boolean> {
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        this.#log.info("[Server close fail]Close server timeout.");
        resolve(false);
      }, CLOSE_WITHIN);
      this.#server.close((error) => {
        clearTimeout(timer);
        this.#log.info(error ? "[Server close fail] " : "[Server close success]", error ?? "");
        resolve(!error);
      });
    });
  }

  #listen(port: number): Promise<boolean> {
    return new Promise((resolve) => {
      const refused = () => resolve(false);
      this.#server.once("error", refused);
      this.#server.listen(port, "127.0.0.1", () => {
        this.#server.off("error", refused);
        resolve(true);
      });
    });
  }
}

const success = (c: Context) => c.json({ result: "success" });
const fail = (c: Context, message: string) => c.json({ result: "fail", message });

function routesOf(parts: ServerParts): Hono<{ Bindings: HttpBindings }> {
  const { pageOrigin, key, store, health, cache, log } = parts;
  const routes = new Hono<{ Bindings: HttpBindings }>();
  routes.use(async (c, next) => {
    if (holdsKey(c.env.incoming.headers, key) && isAllowed(c, pageOrigin)) return next();
    return c.json({ result: "fail", message: "forbidden" }, 403);
  });
  routes.use(cors({ origin: pageOrigin, allowMethods: ["GET", "DELETE"] }));
  routes.onError((error, c) => {
    log.info(`[http req error] url: ${c.req.path}. err: ${error.message}`);
    return c.text("Internal Server Error", 500);
  });

  routes.get("/healthReport", (c) => {
    const type = asHealthType(c.req.query("type"));
    const pid = Number(c.req.query("pid"));
    if (!type || !processAlive(pid)) return fail(c, "type or pid error");
    health.processHealth(type, pid);
    return success(c);
  });
  routes.delete("/healthReport", (c) => {
    const type = c.req.query("type");
    if (!type) return fail(c, "type error");
    if (type === "all") log.info("[main exit]");
    for (const each of Object.values(HealthProcessType))
      if (type === "all" || type === each) health.deleteProcess(each);
    return success(c);
  });
  routes.get("/reset-vexo-config", (c) => {
    const fields = c.req.query();
    store.loginId = fields["LOGIN_ID"] ?? store.loginId;
    store.loginName = fields["LOGIN_NAME"] ?? store.loginName;
    store.logLimit = Number(fields["LOCAL_LOG_SIZE"]) || DEFAULT_LOG_LIMIT;
    log.info("[reset vexo config]", fields);
    parts.onIdentity(fields);
    return success(c);
  });
  routes.get("/sync-cookie", (c) => {
    store.cookie = c.req.query("COOKIE") ?? "";
    parts.onCookie();
    return success(c);
  });
  routes.get("/download", (c) => cache.answer(c));
  return routes;
}

/**
 * The pages of the service know the key too. A browser names the page in `Origin` or, for pictures and the
 * like, in `Referer`; programs such as our main process name none.
 */
function isAllowed(c: Context, pageOrigin: string): boolean {
  if (!/^(localhost|127\.0\.0\.1)(:\d+)?$/.test(c.req.header("Host") ?? "")) return false;
  const origin = c.req.header("Origin");
  if (origin !== undefined) return origin === pageOrigin;
  const site = c.req.header("Sec-Fetch-Site");
  if (site === undefined || site === "none") return true;
  return (c.req.header("Referer") ?? "").startsWith(`${pageOrigin}/`);
}

function asHealthType(value: string | undefined): HealthProcessType | undefined {
  return Object.values(HealthProcessType).find((type) => type === value);
}
