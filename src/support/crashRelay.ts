import { readdir } from "node:fs/promises";
import { createServer, type IncomingMessage } from "node:http";
import { dirname, join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as sleep } from "node:timers/promises";

import { reachLocalhostNames } from "#platform/system/localhostNames.ts";
import { holdsKey, makeKey } from "#platform/system/startKey.ts";
import { CrashOutbox, type CrashReport } from "#services/crash/crashOutbox.ts";
import { RELAY_KEY, type RelayConfig } from "#services/crash/crashReporter.ts";

/**
 * Sends the program's crash reports to the service, each with the dump that the crashed process has left.
 * It sees by itself when Chromium leaves a dump of which nobody has told, and when the main process dies.
 */
const key = process.env[RELAY_KEY] || makeKey();
const config = JSON.parse(process.argv[2] ?? "{}") as RelayConfig;
const service = { submitURL: config.realSubmitURL, relayURL: config.relayURL };
const outbox = new CrashOutbox(config.globalExtra.dmpPath);
/** Where Chromium lays a dump once it is whole. */
const dumps = join(dirname(config.globalExtra.dmpPath), "pending");

const LOOK_EVERY = 1000;
const DELIVER_EVERY = 30_000;
/** A dump comes so soon after its process has died; its report follows it as soon. */
const DUMP_WITHIN = 3000;
const LAST_TRIES = 5;

let extra: Readonly<Record<string, string>> = config.globalExtra;
/** When each dump was first seen. */
const seen = new Map<string, number>();

reachLocalhostNames();
createServer((request, response) => {
  const isOurs = request.method === "POST" && holdsKey(request.headers, key);
  const answer = isOurs ? take(request) : Promise.resolve(403);
  answer
    .catch(() => 400)
    .then((status) => response.writeHead(status).end())
    .catch(() => {}); // who asked has gone
}).listen(config.port, config.host);
void watch();
process.stdin.resume().once("end", () => void mainGone());

/** By a program that starts again, and ends what the last one has left. */
let isDismissed = false;
/** Reports that lie in no file yet. */
let unwritten = 0;
process.on("SIGTERM", () => {
  isDismissed = true;
  leaveIfDone();
});

function leaveIfDone(): void {
  if (isDismissed && process.stdin.readableEnded && unwritten === 0) process.exit(0);
}

async function take(request: IncomingMessage): Promise<number> {
  const content = JSON.parse(await text(request)) as CrashReport;
  if (request.url === "/parameters") extra = { ...extra, ...(content as object) };
  else if (request.url === "/crash") void add(content, dumpOf(content));
  else return 404;
  return 200;
}

async function add(
  report: CrashReport,
  dump?: string | Promise<string | undefined>,
): Promise<void> {
  unwritten++;
  // on a full disk this one is lost, and the next one is not
  await outbox.add({ ...extra, ...report }, await dump).catch(() => {});
  unwritten--;
  leaveIfDone();
  await deliver();
}

/** A process that was ended from outside leaves none, and an error that nobody caught neither. */
async function dumpOf({ process: name }: CrashReport): Promise<string | undefined> {
  if (name !== "renderer") return undefined;
  for (let waited = 0; waited < DUMP_WITHIN; waited += 100) {
    const [dump] = await freshDumps();
    if (dump) {
      seen.delete(dump);
      return dump;
    }
    if (isDismissed) break;
    await sleep(100);
  }
  return undefined;
}

async function freshDumps(): Promise<string[]> {
  const names = await readdir(dumps).catch(() => []); // nothing has ever crashed
  return names.filter((name) => name.endsWith(".dmp")).map((name) => join(dumps, name));
}

async function watch(): Promise<void> {
  await outbox.takeBack(0); // nobody else is there yet
  let next = 0;
  while (!process.stdin.readableEnded) {
    const now = Date.now();
    for (const dump of await freshDumps()) {
      const since = seen.get(dump) ?? now;
      seen.set(dump, since);
      if (now - since < 2 * DUMP_WITHIN) continue;
      seen.delete(dump);
      await add({ process: "chromium", reason: "crashed" }, dump);
    }
    if (now >= next) {
      next = now + DELIVER_EVERY;
      await deliver();
    }
    await sleep(LOOK_EVERY);
  }
}

/** Who ends in order ends this process first. */
async function mainGone(): Promise<void> {
  await add({ process: "main", reason: "gone" });
  for (let tries = 1; tries < LAST_TRIES; tries++) {
    await sleep(LOOK_EVERY);
    await deliver();
  }
  process.exit(0);
}

/** What the service does not take now waits, for the next start too. */
async function deliver(): Promise<void> {
  await outbox.deliver(service).catch(() => {});
}
