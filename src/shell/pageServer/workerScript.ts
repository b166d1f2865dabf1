import type { ServerResponse } from "node:http";

import type { RuntimeAssetsStore } from "#common/runtimeAssets.ts";

export const WORKER_SCRIPT = "/transfer/service-worker";

/**
 * Answers with the script of a released asset as if it were ours, so that it may serve our pages. Any
 * other address would become a worker of the program's own pages.
 */
export async function sendWorkerScript(
  response: ServerResponse,
  address: URL,
  assets: RuntimeAssetsStore,
): Promise<void> {
  const url = address.searchParams.get("url");
  const scope = address.searchParams.get("scope");
  if (!url || !assets.getAssets().some(({ path }) => path === url)) {
    response.writeHead(404, { "Content-Type": "text/html" }).end();
    return;
  }
  const script = await fetch(url);
  if (!script.ok) {
    response.writeHead(script.status).end();
    return;
  }
  const headers = {
    "Content-Type": "application/javascript",
    ...(scope && { "Service-Worker-Allowed": scope }),
  };
  response.writeHead(200, headers).end(Buffer.from(await script.arrayBuffer()));
}
