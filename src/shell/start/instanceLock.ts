import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

/**
 * One program runs for a data folder. A later launch hands its command line to the running one and
 * ends. Nothing is left behind by a program that was killed.
 */
export interface InstanceLock {
  /** Called for each later launch, those before the call included. */
  onLaunch(listener: (commandLine: string[]) => void): void;
  release(): void;
}

/** Nothing when another program holds it and has taken over the command line. */
export async function takeInstanceLock(
  dataFolder: string,
  commandLine: readonly string[],
): Promise<InstanceLock | undefined> {
  const address = join(dataFolder, "instance.sock");
  // a name without a file: the kernel frees it with its process, and two cannot have it
  const name = await listenAt(`\0workbench-${secretOf(dataFolder)}`);
  if (!name) {
    await handOver(address, commandLine);
    return undefined;
  }
  const launches: string[][] = [];
  let told = (launch: string[]): void => void launches.push(launch);

  // only the user can reach this one
  rmSync(address, { force: true });
  const server = await listenAt(address);
  if (!server) throw new Error(`${address} cannot be opened.`);
  server.on("connection", (socket) => {
    let text = "";
    socket.setEncoding("utf8");
    socket.on("error", () => {}); // the other launch was ended meanwhile
    socket.on("data", (part: string) => {
      text += part;
      if (!text.endsWith("\n")) return;
      socket.end();
      const launch: unknown = JSON.parse(text);
      if (Array.isArray(launch)) told(launch.map(String));
    });
  });
  return {
    onLaunch(listener) {
      told = listener;
      launches.splice(0).forEach(listener);
    },
    release() {
      server.close();
      name.close();
    },
  };
}

/** Another user who knew the name could hold it, and keep the program from starting. */
function secretOf(dataFolder: string): string {
  const file = join(dataFolder, "instance.key");
  try {
    writeFileSync(file, randomUUID(), { mode: 0o600, flag: "wx" });
  } catch {
    // it is there already, or somebody starts the program at this moment
  }
  return readFileSync(file, "utf8");
}

async function listenAt(path: string): Promise<Server | undefined> {
  const server = createServer().listen(path);
  try {
    await once(server, "listening");
    return server.unref();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EADDRINUSE") return undefined;
    throw error;
  }
}

async function handOver(address: string, commandLine: readonly string[]): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      const socket = connect(address);
      socket.write(`${JSON.stringify(commandLine)}\n`);
      socket.resume();
      await once(socket, "close");
      return;
    } catch (error) {
      // the other one may have started a moment ago
      if (attempt === 20)
        throw new Error("The program is running already but does not answer.", { cause: error });
      await sleep(100);
    }
  }
}
