import { Hono } from "hono";

import { settings } from "#common/settings.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import {
  ANCHOR_TOPIC_PREFIX,
  type PushEvent,
  type PushMessage,
} from "#gateway/protocol/pushMessage.ts";
import { RetText } from "#gateway/protocol/ret.ts";
import type { Account, Accounts, NewAccount } from "#localservice/accounts.ts";
import type { Audience } from "#localservice/audience.ts";
import type { CallLog } from "#localservice/callLog.ts";
import { documentNames, type Documents } from "#localservice/documents.ts";
import type { Fault, Faults } from "#localservice/faults.ts";
import type { GatewayTokens } from "#localservice/gatewayToken.ts";
import type { Ingest, IngestMood } from "#localservice/ingest.ts";
import type { Live, LivePlan, Lives } from "#localservice/lives.ts";
import controlPage from "#localservice/pages/control.html?raw";
import type { Permissions } from "#localservice/permissions.ts";
import type { PushHub } from "#localservice/pushHub.ts";
import { playlistPath } from "#localservice/recording.ts";
import { keptStreams } from "#localservice/sites/keptStreams.ts";
import type { Records } from "#localservice/sites/records.ts";

interface Parts {
  accounts: Accounts;
  audience: Audience;
  codes: () => { code: string; account: string }[];
  documents: Documents;
  endLive(live: Live): void;
  faults: Faults;
  flood: { callsPerSecond: number };
  ingest: Ingest;
  lives: Lives;
  log: CallLog;
  permissions: Permissions;
  push: PushHub;
  records: Records;
  tokens: GatewayTokens;
}

/**
 * Everything that can be made to happen, by name. `tests/serviceControl.ts` calls them with these very types,
 * the control page by buttons.
 */
function switchesOf(parts: Parts) {
  const { accounts, audience, documents, faults, flood, ingest, lives, permissions } = parts;
  const account = (name: string): Account => {
    const found = accounts.byName(name);
    if (!found) throw new Error(`no account ${name}`);
    return found;
  };
  const live = (id: string): Live => {
    const found = lives.byId(id);
    if (!found) throw new Error(`no live ${id}`);
    return found;
  };
  const shown = (one: Live) => ({
    ...one,
    status: lives.status(one),
    pushAddress: ingest.addressOf(one),
    watch: `${settings.livePlatformAddress}/watch/${one.id}`,
    viewers: audience.watching(one.id),
  });

  return {
    // accounts
    putAccount: (fields: NewAccount) => ({ id: accounts.put(fields).id }),
    revokeSessions: ({ name }: { name: string }) => accounts.revoke(account(name).id),
    setPermission: ({ name, on }: { name: string; on: boolean }) => permissions.set(name, on),

    // the gateway
    expireTokens: () => parts.tokens.expireAll(),
    addFault: (fault: Fault) => faults.add(fault),
    clearFaults: () => faults.clear(),
    limitCalls: ({ perSecond }: { perSecond: number }) => {
      flood.callsPerSecond = perSecond;
    },

    // documents and messages; no `content` brings the first one back
    publish: ({ name, content }: { name: string; content?: unknown }) =>
      documents.publish(name, content),
    readDocument: ({ name }: { name: string }) =>
      documents.read(name as (typeof documentNames)[number]),
    push: (sent: {
      /** A live's id; the topic of all hosts when absent. */
      liveId?: string;
      message: PushMessage;
      event?: PushEvent;
    }) => {
      const topic = sent.liveId
        ? live(sent.liveId).topic
        : ANCHOR_TOPIC_PREFIX + settings.anchorTopic;
      return { receivers: parts.push.send(topic, sent.message, sent.event) };
    },

    // lives and their streams
    createLive: ({ name, plan = {} }: { name: string; plan?: LivePlan }) =>
      shown(lives.create(account(name), plan)),
    startLive: ({ liveId }: { liveId: string }) => {
      const started = live(liveId);
      lives.start(started, accounts.byId(started.accountId)!);
      return shown(started);
    },
    endLive: ({ liveId }: { liveId: string }) => parts.endLive(live(liveId)),
    comment: ({ liveId, nick, content }: { liveId: string; nick: string; content: string }) =>
      audience.say(live(liveId).topic, nick, content),
    setIngest: ({ mood }: { mood: IngestMood }) => {
      ingest.mood = mood;
    },

    // what the service has seen
    state: () => ({
      accounts: accounts.all.map((one) => {
        const { password: _, ...rest } = one;
        return { ...rest, sessions: accounts.sessionsOf(one.id) };
      }),
      codes: parts.codes(),
      lives: lives.all.toReversed().map(shown),
      pushes: ingest.pushes.toReversed().map((push) => ({
        ...push,
        // ffprobe and ffmpeg know no names under localhost
        recording: `http://127.0.0.1:${settings.servicePort}${playlistPath(push)}`,
      })),
      ingest: ingest.mood,
      faults: faults.waiting,
      callsPerSecond: flood.callsPerSecond,
      permissions: permissions.all,
      topics: parts.push.topics,
    }),
    /** Calls newer than the number, oldest first. */
    calls: ({ since = 0 }: { since?: number }) => parts.log.since(since),
    records: ({ kind }: { kind?: string }) =>
      parts.records.last.filter((record) => !kind || record.kind === kind),
  };
}
export type Switches = ReturnType<typeof switchesOf>;

/** The control page and, for tests, its switches: `POST /switch/NAME` with JSON. */
export function controlSite(parts: Parts): Hono {
  const site = new Hono();
  const switches = switchesOf(parts) as Record<string, (argument: unknown) => unknown>;

  site.get("/", (c) => c.html(controlPage));
  site.get("/names", (c) =>
    c.json({
      calls: Object.keys(gatewayCalls),
      answers: Object.keys(RetText),
      documents: documentNames,
    }),
  );
  site.get("/picture/:liveId", async (c) => {
    const picture = await parts.ingest.picture(c.req.param("liveId"));
    return picture?.length
      ? c.body(new Uint8Array(picture), 200, { "Content-Type": "image/jpeg" })
      : c.notFound();
  });
  site.get("/watch/:liveId/stream/*", keptStreams(parts.ingest));
  site.post("/switch/:name", async (c) => {
    // other sites' pages can send forms here, but not JSON
    if (c.req.header("Content-Type") !== "application/json")
      return c.json({ error: "not JSON" }, 415);
    const name = c.req.param("name");
    if (!Object.hasOwn(switches, name)) return c.json({ error: `no switch ${name}` }, 404);
    try {
      return c.json((await switches[name]!(await c.req.json())) ?? null);
    } catch (error) {
      return c.json({ error: (error as Error).message }, 400);
    }
  });
  return site;
}
