import { randomBytes } from "node:crypto";
import { once } from "node:events";
import type { Server } from "node:http";

import { createAdaptorServer, type HttpBindings } from "@hono/node-server";
import { Hono } from "hono";

import { PushMessageType, StreamStatus, LIVE_STREAM_CALLBACK } from "#common/live.ts";
import { isAddressAbsent, LOOPBACK } from "#common/loopback.ts";
import { settings } from "#common/settings.ts";
import { fieldsOf } from "#common/text.ts";
import { ANCHOR_TOPIC_PREFIX } from "#gateway/protocol/pushMessage.ts";
import { Accounts } from "#localservice/accounts.ts";
import { Audience } from "#localservice/audience.ts";
import { CallLog } from "#localservice/callLog.ts";
import { Documents } from "#localservice/documents.ts";
import { Explanations } from "#localservice/explanations.ts";
import { breakOff, Faults, suffer } from "#localservice/faults.ts";
import { GatewayTokens } from "#localservice/gatewayToken.ts";
import { SettingsOfHosts } from "#localservice/hostSettings.ts";
import { Ingest } from "#localservice/ingest.ts";
import { Relay } from "#localservice/linkmic/relay.ts";
import { RoomLines } from "#localservice/linkmic/roomLines.ts";
import { type Live, Lives, ownerOf } from "#localservice/lives.ts";
import { Permissions } from "#localservice/permissions.ts";
import { PushHub } from "#localservice/pushHub.ts";
import { Seals } from "#localservice/seals.ts";
import { contentSite } from "#localservice/sites/content.ts";
import { controlSite } from "#localservice/sites/control.ts";
import { type GatewayNotes, gatewaySite } from "#localservice/sites/gateway.ts";
import { helpSite } from "#localservice/sites/help.ts";
import { hostApi } from "#localservice/sites/hostApi.ts";
import { loginSite } from "#localservice/sites/login.ts";
import { lookAsset } from "#localservice/sites/look.ts";
import {
  avatarSite,
  computingPowerSite,
  intranetSite,
  logSite,
  marketplaceSite,
} from "#localservice/sites/offices.ts";
import { platformSite } from "#localservice/sites/platform.ts";
import { Records } from "#localservice/sites/records.ts";
import { ObjectStorage } from "#localservice/sites/storage.ts";
import type { Service } from "#localservice/subject.ts";
import { openSubjects, subjectDocuments, subjectPermissions } from "#localservice/subjects.ts";

interface Site {
  fetch(request: Request, surroundings: object): Response | Promise<Response>;
}

/** The whole remote side, with its state in `folder`. Everything is made here and handed to who needs it. */
export function createService(folder: string) {
  const seals = new Seals(folder);
  const accounts = new Accounts(folder);
  const lives = new Lives(folder);
  const audience = new Audience();
  const documents = new Documents(folder, subjectDocuments);
  const permissions = new Permissions(folder, subjectPermissions);
  const hostSettings = new SettingsOfHosts(folder);
  const storage = new ObjectStorage(folder, seals);
  const records = new Records(folder);
  const faults = new Faults();
  const tokens = new GatewayTokens(seals);
  const flood = { callsPerSecond: 500 };
  const log = new CallLog();

  const push = new PushHub(
    seals,
    (accountId, topic) => {
      const account = accounts.byId(accountId);
      return (
        topic === ANCHOR_TOPIC_PREFIX + settings.anchorTopic ||
        Boolean(account && lives.byTopic(topic)?.accountId === ownerOf(account))
      );
    },
    (topic, { msgHeader, msgData }) => {
      const live = lives.byTopic(topic);
      const { extend } = fieldsOf(msgData);
      if (live && msgHeader.subType === PushMessageType.BLACK_SCREEN_SLIENT_VIOLATION)
        lives.punish(live, fieldsOf(typeof extend === "string" ? JSON.parse(extend) : extend));
    },
  );
  const explanations = new Explanations(push);
  const relay = new Relay();
  const rooms = new RoomLines(accounts, seals, relay);
  const ingest = new Ingest(folder, {
    expecting: (name) => lives.expecting(name),
    refused: (ret) =>
      log.add({
        time: Date.now(),
        host: "ingest",
        method: "PUSH",
        path: "",
        status: 403,
        took: 0,
        ret: `refused: ${ret}`,
      }),
    changed: (live, line, arriving) => {
      const before = lives.seenLine(live);
      lives.streamChanged(live, line, arriving);
      const now = lives.seenLine(live);
      if (now === before) return;
      // one that goes on by its other line has not stopped, and both hosts learn whom viewers see
      if (before && now) {
        push.send(live.topic, {
          msgHeader: { subType: PushMessageType.HOT_STREAM_MERGE_SWITCH },
          msgData: { liveId: live.id, upStreamSequence: Date.now() },
        });
        return;
      }
      push.send(live.topic, {
        msgHeader: { subType: PushMessageType.STREAM_SUCCESS_OR_STOPPED },
        msgData: {
          type: arriving
            ? LIVE_STREAM_CALLBACK.LIVE_STREAM_CALLBACK_SUCCESS
            : LIVE_STREAM_CALLBACK.LIVE_STREAM_CALLBACK_STOPPED,
          liveId: live.id,
          upStreamSequence: Date.now(),
          streamStatus: arriving ? StreamStatus.LIVING : StreamStatus.END,
        },
      });
    },
  });

  /** Whoever has asked for it: every device that pushes the live hears of it. */
  const endLive = (live: Live) => {
    lives.end(live);
    push.send(live.topic, { msgHeader: { subType: PushMessageType.STOPPED }, msgData: {} });
  };

  const service: Service = {
    folder,
    accounts,
    audience,
    documents,
    endLive,
    explanations,
    faults,
    flood,
    hostSettings,
    ingest,
    lives,
    permissions,
    push,
    relay,
    rooms,
    seals,
    storage,
    tokens,
    account(name) {
      const found = accounts.byName(name);
      if (!found) throw new Error(`no account ${name}`);
      return found;
    },
    live(id) {
      const found = lives.byId(id);
      if (!found) throw new Error(`no live ${id}`);
      return found;
    },
    tell: (liveId, message, event) => push.send(service.live(liveId).topic, message, event),
  };
  const subjects = openSubjects(service);
  const login = loginSite(accounts, seals);
  const host = hostApi({ accounts, audience, endLive, explanations, lives, push, seals, storage });
  const gateway = gatewaySite({
    accounts,
    answers: subjects.answers,
    faults,
    seals,
    tokens,
    flood,
  });
  const content = contentSite(documents).route("/host", host);
  const platform = platformSite({
    accounts,
    audience,
    host,
    hostSettings,
    ingest,
    lives,
    storage,
  });
  const marketplace = marketplaceSite(records).route("/host", host);
  const logs = logSite(storage);
  const crashes = records.site("crashes");
  const power = computingPowerSite();
  const help = helpSite();

  /** Who answers under which name; every other name of this machine leads to the control page. */
  const sites = new Map<string, Site>(
    (
      [
        [settings.gatewayAddress, gateway],
        [settings.gatewayPreAddress, gateway],
        [settings.pageAddress, marketplace],
        [settings.pagePreAddress, marketplace],
        [settings.loginAddress, login.site],
        [settings.livePlatformAddress, platform],
        [settings.livePlatformPreAddress, platform],
        [settings.contentAddress, content],
        [settings.contentPreAddress, content],
        [settings.configMockAddress, content],
        [settings.storageAddress, storage.site],
        [settings.avatarAddress, avatarSite(accounts)],
        [settings.logAddress, logs],
        [settings.logPreAddress, logs],
        [settings.crashAddress, crashes],
        [settings.crashPreAddress, crashes],
        [settings.minidumpAddress, crashes],
        [settings.errorTrackerAddress, records.site("errors")],
        [settings.experienceTrackerAddress, records.site("experience")],
        [settings.usageTrackerAddress, records.site("usage")],
        [settings.crawlerReportAddress, records.site("crawler")],
        [settings.computingPowerAddress, power],
        [settings.computingPowerPreAddress, power],
        [settings.intranetAddress, intranetSite()],
        [settings.helpAddress, help],
        [settings.documentsAddress, help],
      ] as [string, Site][]
    ).map(([address, site]) => [new URL(address).host, site]),
  );
  for (const [address, site] of subjects.sites) {
    const { host: name } = new URL(address);
    sites.set(name, inFront(site, sites.get(name)));
  }
  const key = randomBytes(16).toString("base64url");
  const control = controlSite({ service, key, subjects, codes: login.codes, log, records });

  async function answer(request: Request, bindings: HttpBindings): Promise<Response> {
    const { host: name, pathname } = new URL(request.url);
    const site = sites.get(name) ?? (isThisMachine(name) ? control : undefined);
    if (!site) return new Response("unknown host name", { status: 421 });
    const fault = site === control ? undefined : faults.takeAt(pathname);
    const asset = lookAsset(pathname);
    if (asset && !fault) return asset;

    const time = Date.now();
    const notes: GatewayNotes = {};
    const give = async () => asset ?? site.fetch(request, { ...bindings, notes });
    const suffered = fault && (await suffer(fault, bindings.outgoing));
    let response: Response;
    if (suffered) response = suffered;
    else if (fault?.answer === "HALF") response = await breakOff(await give(), bindings.outgoing);
    else if (fault?.answer) response = new Response(fault.answer, { status: 500 });
    else response = await give();
    if (site !== control)
      log.add({
        time,
        host: name,
        method: request.method,
        path: pathname,
        status: response.status,
        took: Date.now() - time,
        ...notes,
      });
    return response;
  }

  return {
    accounts,
    /** Holds the key to it. */
    control: `http://localhost:${settings.servicePort}/${key}/`,
    async listen(): Promise<void> {
      const takers = new Map<string, { listen(server: Server, host: string): void }>([
        [new URL(settings.pushAddress).host, push],
        [new URL(settings.roomAddress).host, rooms],
      ]);
      for (const address of LOOPBACK) {
        const server = createAdaptorServer({ fetch: answer as never }) as Server;
        for (const [name, taker] of takers) taker.listen(server, name);
        server.on("upgrade", ({ headers }, socket) => {
          if (!takers.has(headers.host ?? "")) socket.destroy();
        });
        server.listen(Number(settings.servicePort), address);
        await once(server, "listening").catch((error: unknown) => {
          if (!isAddressAbsent(error)) throw error;
        });
      }
      relay.listen();
      await ingest.listen();
    },
    async close(): Promise<void> {
      push.close();
      rooms.close();
      relay.close();
      await ingest.close();
    },
  };
}

/** The site, and for what it does not know the one behind it. */
function inFront(site: Hono, behind: Site | undefined): Site {
  if (!behind) return site;
  return new Hono().route("/", site).all("*", (c) => behind.fetch(c.req.raw, c.env as object));
}

/** Only these names, so that no page of another name that leads here can use the switches. */
function isThisMachine(host: string): boolean {
  return /^(localhost|127\.0\.0\.1)(:\d+)?$/.test(host);
}
