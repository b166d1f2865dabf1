import { randomUUID } from "node:crypto";
import { copyFile, mkdir, readdir, readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import { join } from "node:path";

import { sortBy } from "lodash-es";

import { textOf, withoutQueries } from "#common/text.ts";

/**
 * Crash reports on their way to the service. Each lies in a file until the service has taken it, so that
 * none is lost when it crashes with the program, or comes while there is no network.
 */
export interface CrashReport {
  /** Which of the program's processes: "main", "support", "renderer", or Chromium's own word for it. */
  process: string;
  reason: string;
  [more: string]: string | number;
}

export interface CrashService {
  /** Takes the reports. */
  submitURL: string;
  /** Takes the dumps. */
  relayURL: string;
}

/** What an error says, without what an address in it may carry: tokens and the like. */
export function errorWords(error: unknown): { message: string; stack: string } {
  const { message, stack = "" } = error instanceof Error ? error : new Error(textOf(error));
  return { message: withoutQueries(message), stack: withoutQueries(stack) };
}

/** Told ones stay for a look at the machine itself. */
const KEPT = 20;
/** Whoever took so long to send one has died over it. */
const STALE = 300_000;
const PATIENCE = 30_000;

export class CrashOutbox {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** The dump comes along, away from where it lay. */
  async add(report: CrashReport, dump?: string): Promise<void> {
    // never its parents: they go when the program's data is removed
    await mkdir(this.#folder).catch(() => {});
    const id = `${Date.now()}-${randomUUID()}`;
    if (dump !== undefined) {
      const kept = join(this.#folder, `${id}.dmp`);
      await rename(dump, kept).catch(() => copyFile(dump, kept));
    }
    const file = join(this.#folder, `${id}.json`);
    await writeFile(`${file}.new`, JSON.stringify({ id, time: Date.now(), ...report }));
    await rename(`${file}.new`, file);
  }

  /** Oldest first. Ends with the first that the service does not take: the others wait with it. */
  async deliver(service: CrashService, minimumAge = 0): Promise<void> {
    await this.takeBack();
    const names = await readdir(this.#folder).catch(() => []); // nothing has ever crashed
    for (const name of sortBy(names)) {
      if (!name.endsWith(".json")) continue;
      const file = join(this.#folder, name);
      const age = Date.now() - Number.parseInt(name, 10);
      if (age < minimumAge) continue;
      // two processes may look at once: whoever renames it sends it
      const taken = await rename(file, `${file}.sending`).then(
        () => true,
        () => false,
      );
      if (!taken) continue;
      try {
        await this.#send(service, `${file}.sending`, file.replace(/json$/, "dmp"));
      } catch (error) {
        await rename(`${file}.sending`, file);
        throw error;
      }
      await rename(`${file}.sending`, `${file}.sent`);
    }
    await this.#forgetOld();
  }

  async #send({ submitURL, relayURL }: CrashService, file: string, dump: string): Promise<void> {
    const report = JSON.parse(await readFile(file, "utf8")) as CrashReport & { id: string };
    const bytes = await readFile(dump).catch(() => undefined);
    const headers = { "Content-Type": "application/octet-stream" };
    if (bytes) await post(`${relayURL}?id=${report.id}`, { headers, body: bytes });
    const body = JSON.stringify({ ...report, dumpSize: bytes?.length ?? 0 });
    await post(submitURL, { headers: { "Content-Type": "application/json" }, body });
  }

  /** What a process was sending that has died meanwhile. */
  async takeBack(olderThan = STALE): Promise<void> {
    for (const name of await readdir(this.#folder).catch(() => [])) {
      if (!name.endsWith(".sending")) continue;
      const file = join(this.#folder, name);
      const found = await stat(file).catch(() => undefined); // just sent
      if (found && Date.now() - found.ctimeMs >= olderThan)
        await rename(file, file.slice(0, -".sending".length));
    }
  }

  async #forgetOld(): Promise<void> {
    const names = await readdir(this.#folder).catch(() => []);
    const sent = sortBy(names.filter((name) => name.endsWith(".sent")));
    for (const name of sent.slice(0, -KEPT)) {
      const id = name.replace(/\.json\.sent$/, "");
      for (const file of [name, `${id}.dmp`]) await rm(join(this.#folder, file), { force: true });
    }
  }
}

async function post(address: string, request: RequestInit): Promise<void> {
  const signal = AbortSignal.timeout(PATIENCE);
  const answer = await fetch(address, { method: "POST", signal, ...request });
  await answer.body?.cancel();
  if (!answer.ok) throw new Error(`${new URL(address).host} answered with ${answer.status}`);
}
