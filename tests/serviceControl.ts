import { spawn } from "node:child_process";
import dns from "node:dns";
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { createInterface } from "node:readline";

import { resolveSettings, type Settings } from "#common/settings.ts";
import { settingVariable } from "#common/settingVariable.ts";
import type { Switches } from "#localservice/sites/control.ts";

import { freePorts } from "./freePorts.ts";

// Browsers know that every name under localhost is this machine; Node does not.
const lookup = dns.lookup as (...values: unknown[]) => void;
dns.lookup = ((name: string, ...rest: unknown[]) =>
  lookup(name.endsWith(".localhost") ? "127.0.0.1" : name, ...rest)) as typeof dns.lookup;

/** The newest address of a control page that a local service has printed there; it holds the key to it. */
export const controlPageIn = (output: string): string | undefined =>
  [...output.matchAll(/^Control page of the local service: (\S+)$/gm)].at(-1)?.[1];

/** Makes the local service do what rarely happens, and tells what it has seen. */
export function serviceControl(controlPage: string) {
  return async <Name extends keyof Switches>(
    name: Name,
    ...[argument]: Parameters<Switches[Name]>
  ): Promise<Awaited<ReturnType<Switches[Name]>>> => {
    const answer = await fetch(new URL(`switch/${name}`, controlPage), {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(argument ?? {}),
    });
    const body = (await answer.json()) as { error?: string } | null;
    if (!answer.ok) throw new Error(`${name}: ${body?.error}`);
    return body as Awaited<ReturnType<Switches[Name]>>;
  };
}
export type ServiceControl = ReturnType<typeof serviceControl>;

/**
 * On a busy machine the program lightens its stream step by step, and ends the second one. Many tests examine
 * what viewers have, one examines that and gives the right back.
 */
export function keepStreamsWhole(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const state = {
    permissions: { openPerformanceDetect: false },
    documents: { pureStream: { whiteListCpuOfPureFlow: [""] } },
  };
  for (const [name, content] of Object.entries(state))
    writeFileSync(join(folder, `${name}.json`), JSON.stringify(content));
}

export interface RunningService {
  control: ServiceControl;
  controlPage: string;
  settings: Settings;
  /** What it printed. */
  name: string;
  password: string;
  folder: string;
  /** Ends it and, unless `keep`, removes its data. */
  stop(options?: { keep?: boolean }): Promise<void>;
}

/** A local service of its own, on free ports. `folder` starts it again with the data of an earlier one. */
export async function startService(folder = newServiceFolder()): Promise<RunningService> {
  const [servicePort, ingestPort] = (await freePorts(2)) as [string, string];
  const child = spawn(process.execPath, ["dist/main/localservice.js"], {
    env: {
      ...process.env,
      LOCALSERVICE_DATA: folder,
      LOCALSERVICE_PORT: servicePort,
      [settingVariable("ingestPort")]: ingestPort,
    },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = new Promise<void>((resolve) => child.once("exit", () => resolve()));
  let controlPage = "";
  for await (const line of createInterface(child.stdout)) {
    controlPage = controlPageIn(line) ?? controlPage;
    const [, name, password] = /^Sign in as (\S+) with (\S+)$/.exec(line) ?? [];
    if (name && password)
      return {
        control: serviceControl(controlPage),
        controlPage,
        settings: resolveSettings({ servicePort, ingestPort }),
        name,
        password,
        folder,
        async stop({ keep = false } = {}) {
          child.kill();
          await ended;
          // browsers of its guests may still write there, which "rmSync" does not get over
          if (!keep)
            await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
        },
      };
  }
  throw new Error("The local service ended before it was ready.");
}

function newServiceFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "localservice-"));
  keepStreamsWhole(folder);
  return folder;
}
