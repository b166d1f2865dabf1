import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";

import { ServiceWord } from "#common/serviceWord.ts";
import { usesLocalService } from "#common/settings.ts";
import { markedName, processMark } from "#platform/system/processMark.ts";
import { watchLife } from "#platform/system/signOfLife.ts";
import type { Folders } from "#shell/start/folders.ts";
import type { LetGo } from "#shell/start/servicePorts.ts";

/** The remote side that comes with the program, for when no other is configured. */
export interface LocalService {
  /** Completes when it takes requests, or when it is clear that it will not. */
  readonly ready: Promise<void>;
  stop(): void;
}

const PATIENCE = 10_000;
/** A service that ends sooner would end again. */
const WORTH_ANOTHER = 10_000;

/** `letPortsGo`: its ports are held for it until it is about to listen. */
export function startLocalService({ data }: Folders, letPortsGo: LetGo): LocalService {
  const script = fileURLToPath(new URL("localservice.js", import.meta.url));
  if (!usesLocalService || !existsSync(script)) return { ready: letPortsGo(), stop() {} };
  let isOver = false;
  const start = () => {
    const begun = performance.now();
    // it says on the terminal where it is and who can sign in; it ends when its channel to us closes
    const started = spawn(process.execPath, [script], {
      argv0: markedName("localservice", processMark(data)),
      detached: true, // "ctrl+c" on the terminal ends the program, which needs it until its own end
      env: { ...process.env, LOCALSERVICE_DATA: join(data, "localservice") },
      stdio: ["ignore", "inherit", "inherit", "ipc"],
    });
    started.unref();
    started.channel?.unref();
    started.on("message", (word) => {
      if (word === ServiceWord.MAY_LISTEN)
        void letPortsGo().then(() => started.connected && started.send(ServiceWord.LISTEN));
    });
    const endWatch = watchLife({
      ask: async () => {
        started.send("are you there?");
        await once(started, "message");
      },
      onSilence: () => started.kill("SIGKILL"),
    });
    started.once("exit", () => {
      endWatch();
      if (isOver || performance.now() - begun < WORTH_ANOTHER) return;
      console.error("The local service has ended and is started again.");
      child = start();
    });
    return started;
  };
  let child = start();
  return {
    ready: answers(child),
    stop() {
      isOver = true;
      child.kill();
    },
  };
}

/** Whoever else listens there is not it. */
async function answers(child: ChildProcess): Promise<void> {
  await new Promise<void>((resolve) => {
    child.on("message", (word) => word === ServiceWord.LISTENING && resolve());
    child.once("exit", () => resolve());
    setTimeout(resolve, PATIENCE).unref();
  });
}
