import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import { isAbsolute, join, relative, resolve } from "node:path";

import { isAddressAbsent } from "#common/loopback.ts";
import { sendFile } from "#shell/pageServer/sendFile.ts";

/**
 * Serves the program's pages, and local files to them, on the loopback address alone. Only requests
 * of our own pages are answered: every other program on the machine can reach the port too.
 */
export interface PageServer {
  /** `http://localhost:PORT` */
  readonly origin: string;
  close(): void;
}

export interface Route {
  answer(response: ServerResponse, address: URL, request: IncomingMessage): unknown;
  /** Answers everybody: the browser asks for a worker's script itself, not for a page. */
  isOpen?: true;
}

export interface PageServerOptions {
  /** What the build made of the pages. */
  folder: string;
  /** Where in it the page of a window lies that the address names. */
  pageFolder(name: string): string | undefined;
  /** Taken when it is free, else the next free one below it. */
  port: number;
  /** What our pages are served with. */
  headers(): Readonly<Record<string, string>>;
  isOwnRequest(headers: IncomingMessage["headers"]): boolean;
  /** Script that a page runs before everything else, made when the page is asked for. */
  firstScript(): string;
  /** Paths that are answered otherwise. */
  routes?: Readonly<Record<string, Route>>;
  log: (...values: unknown[]) => void;
}

/**
 * Before the page's own styles are there nothing may flash up white. One that the host has before him already, since
 * it comes back after its loss, shows the same dots below the same title bar as the workbench at its start.
 */
const FIRST_STYLE = `<style>
  :root { background: #2a2826; color-scheme: dark }
  #root:empty::after {
    content: ""; position: fixed; inset: 45px 0 0; margin: auto; width: 44px; height: 12px;
    background: radial-gradient(circle closest-side, #9ed2d8 95%, transparent) 0 0 / 33.3% 100%;
    animation: first-dots 0.6s infinite alternate;
  }
  @keyframes first-dots { from { opacity: 0 } }
</style>`;
const ENGINE_PAGE = "/platform/media/engine/index.html";
const LOCAL_FILES = "/__file/";

export async function startPageServer(options: PageServerOptions): Promise<PageServer> {
  const { port, servers } = await listen(options.port, options.log);
  const origin = `http://localhost:${port}`;
  for (const server of servers) {
    server.on("request", (request: IncomingMessage, response: ServerResponse) => {
      answer(request, response).catch((error: unknown) => {
        options.log("httpserver fail", error);
        if (response.headersSent) response.destroy();
        else response.writeHead(500).end();
      });
    });
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const route = options.routes?.[new URL(request.url ?? "/", origin).pathname];
    if (!options.isOwnRequest(request.headers) && !route?.isOpen) {
      response.writeHead(403).end();
      return;
    }
    if (request.method !== "GET" && request.method !== "HEAD") {
      response.writeHead(405, { Allow: "GET, HEAD" }).end();
      return;
    }
    const address = new URL(request.url ?? "/", origin);
    if (route) {
      await route.answer(response, address, request);
      return;
    }
    const path = decodeURIComponent(address.pathname);
    if (path.startsWith(LOCAL_FILES)) {
      await sendFile(path.slice(LOCAL_FILES.length - 1), request, response);
      return;
    }
    const page = await readPage(path);
    if (page !== undefined) {
      const script = `<!doctype html>${FIRST_STYLE}<script>${options.firstScript()}</script>`;
      response.writeHead(200, { "Content-Type": "text/html; charset=utf-8", ...options.headers() });
      response.end(page.replace(/^\s*<!doctype html>/i, () => script));
      return;
    }
    const file = resolve(options.folder, path.slice(1));
    const inside = relative(options.folder, file);
    if (inside.startsWith("..") || isAbsolute(inside)) response.writeHead(404, NOT_FOUND).end();
    // the build puts a digest of the content into these names
    else await sendFile(file, request, response, { lasting: path.startsWith("/assets/") });
  }

  async function readPage(path: string): Promise<string | undefined> {
    if (path === ENGINE_PAGE) return readFile(join(options.folder, ENGINE_PAGE), "utf8");
    const type = /^\/([\w-]+)\.html$/.exec(path)?.[1];
    if (type === undefined) return undefined;
    const folder = options.pageFolder(type);
    if (folder === undefined) return undefined;
    const page = join(options.folder, "pages", folder, "index.html");
    return readFile(page, "utf8").catch(() => undefined);
  }

  return {
    origin,
    close() {
      for (const server of servers) {
        server.close();
        server.closeAllConnections();
      }
    },
  };
}

const NOT_FOUND = { "Content-Type": "text/html" };

/**
 * Chromium looks for `localhost` at both loopback addresses. A port counts as free only when no
 * other program can answer at the second one in our name.
 */
async function listen(
  port: number,
  log: PageServerOptions["log"],
): Promise<{ port: number; servers: Server[] }> {
  for (let tried = port; tried > 0; tried--) {
    const first = await listenAt("127.0.0.1", tried);
    const second = first && (await listenAt("::1", tried));
    if (first && second)
      return { port: tried, servers: [first, second].filter((one) => one !== "absent") };
    if (first && first !== "absent") first.close();
    log("[httpserver]currentPort", tried);
  }
  throw new Error(`No free port from ${port} downward.`);
}

/** Nothing when the port is taken; "absent" when the machine lacks the address. */
async function listenAt(host: string, port: number): Promise<Server | "absent" | undefined> {
  const server = createServer().listen(port, host);
  try {
    await once(server, "listening");
    return server;
  } catch (error) {
    return isAddressAbsent(error) ? "absent" : undefined;
  }
}
