/** Under these names processes tell the support process that they are alive. */
export const HealthProcessType = { STREAMING: "streaming", MAIN: "main" } as const;
export type HealthProcessType = (typeof HealthProcessType)[keyof typeof HealthProcessType];

/** What the support process's server is asked; it answers `{ result: "success" }` or why not. */
export interface SupportRequest {
  /** Without one there is no support process to ask. */
  port: number | undefined;
  path: "/healthReport" | "/reset-vexo-config" | "/sync-cookie";
  query: Readonly<Record<string, string>>;
  method?: "GET" | "DELETE";
  /** The main process says by them who asks; a page's are added on the way. */
  headers?: Readonly<Record<string, string>> | undefined;
}

const PATIENCE = 5000;

/** Fails when it refuses, does not answer, or is not there. */
export async function askSupport(request: SupportRequest): Promise<void> {
  const { port, path, query, method = "GET", headers = {} } = request;
  if (!port) throw new Error("port is null");
  const answer = await fetch(
    `http://localhost:${port}${path}?${new URLSearchParams(query).toString()}`,
    // the last word of a page that goes
    { method, headers, signal: AbortSignal.timeout(PATIENCE), keepalive: method === "DELETE" },
  );
  const { result, message } = (await answer.json()) as { result?: string; message?: string };
  if (result !== "success") throw new Error(message ?? `answered with ${answer.status}`);
}

export interface HealthReport {
  type: HealthProcessType;
  pid: number;
  /** Of the support process that runs now; another one may have taken its place. */
  port(): number | undefined;
  log: { info(...values: unknown[]): void };
  headers?: SupportRequest["headers"];
}

const EVERY = 1000;

/** A sign of life every second. Returns what ends it; the watchdog itself is not told of the end. */
export function startHealthReport({ type, pid, port, log, headers }: HealthReport): () => void {
  log.info("[healthReport start setInterval]", type);
  let trouble = "";
  const timer = setInterval(() => {
    const now = port();
    if (!now) return;
    askSupport({ port: now, path: "/healthReport", query: { type, pid: String(pid) }, headers })
      .then(
        () => "",
        (error: Error) => error.message,
      )
      .then((message) => {
        if (message && message !== trouble) log.info("[healthReport error]", type, message);
        trouble = message; // the same one is told once, not every second
      })
      .catch(() => {});
  }, EVERY);
  return () => clearInterval(timer);
}
