import { once } from "node:events";
import { createServer } from "node:net";

/** Ports that nobody listens on at this moment. */
export async function freePorts(count: number): Promise<string[]> {
  const servers = Array.from({ length: count }, () => createServer().listen(0, "127.0.0.1"));
  await Promise.all(servers.map((server) => once(server, "listening")));
  const ports = servers.map((server) => String((server.address() as { port: number }).port));
  for (const server of servers) server.close();
  return ports;
}
