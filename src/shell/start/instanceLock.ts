import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { tell } from "#platform/system/leftovers.ts";

/**
 * One program runs for a data folder. A later launch hands its command line to the running one and
 * ends. Nothing is left behind by a program that was killed.
 */
export interface InstanceLock {
  /** Called for each later launch, those before the call included. */
  onLaunch(listener: (commandLine: string[]) => void): void;
  release(): void;
}

/** In milliseconds: a program that is only busy has answered by then. */
const PATIENCE = 5000;

/**
 * Nothing when another program holds it and has taken over the command line, or hangs and is to stay.
 * `mayEnd` asks the host about one that hangs; the question goes with its signal, when that one answers.
 */
export async function takeInstanceLock(
  dataFolder: string,
  commandLine: readonly string[],
  mayEnd: (signal: AbortSignal) => Promise<boolean>,
): Promise<InstanceLock | undefined> {
  const address = join(dataFolder, "instance.sock");
  const holder = join(dataFolder, "instance.pid");
  // a name without a file: the kernel frees it with its process, and two cannot have it
  const ownName = `\0workbench-${secretOf(dataFolder)}`;
  for (let attempt = 1; ; attempt++) {
    const name = await listenAt(ownName);
    if (name) {
      writeFileSync(holder, String(process.pid));
      return serveLaunches(name, address);
    }
    const handed = handOver(address, commandLine);
    // the system takes the connection for a process that hangs, too
    const isSilent = await Promise.race([
      handed.then(() => false),
      sleep(PATIENCE, true, { ref: false }),
    ]);
    if (isSilent && (await mayEnd(whenDone(handed)))) {
      const other = Number(readFileSync(holder, "utf8"));
      if (other > 0) tell(other, "SIGKILL"); // 0 would be ourselves
    } else if (isSilent || (await handed)) return undefined;
    if (attempt === 20) throw new Error("The program is running already but does not answer.");
    await sleep(100);
  }
}

async function serveLaunches(name: Server, address: string): Promise<InstanceLock> {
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

function whenDone(work: Promise<unknown>): AbortSignal {
  const done = new AbortController();
  void work.then(() => done.abort());
  return done.signal;
}

/** Whether the other program has taken it; it may also have begun, or ended, at this very moment. */
async function handOver(address: string, commandLine: readonly string[]): Promise<boolean> {
  try {
    const socket = connect(address);
    socket.write(`${JSON.stringify(commandLine)}\n`);
    socket.resume();
    await once(socket, "close");
    return true;
  } catch {
    return false;
  }
}
