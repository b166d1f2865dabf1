import { once } from "node:events";
import { createServer, type Server } from "node:net";

/** Below those that the system gives to outgoing connections. */
const [FIRST, COUNT] = [20_000, 12_000];

/**
 * Ports that are nobody else's until this process ends, also while nothing listens there: a program
 * that is started again finds its own, and its pages keep the address to which their stores belong.
 */
export async function freePorts(count: number): Promise<string[]> {
  const ports: string[] = [];
  while (ports.length < count) {
    const port = FIRST + Math.floor(Math.random() * COUNT);
    // the kernel gives a name without a file to one process, and frees it with that
    const claim = await listenAt(`\0workbench-test-port-${port}`);
    if (!claim) continue;
    const probe = await listenAt(port);
    probe?.close();
    if (probe) ports.push(String(port));
    else claim.close();
  }
  return ports;
}

async function listenAt(place: string | number): Promise<Server | undefined> {
  const server = createServer();
  if (typeof place === "string") server.listen(place);
  else server.listen(place, "127.0.0.1");
  try {
    await once(server, "listening");
    return server.unref();
  } catch {
    return undefined; // somebody has it
  }
}
