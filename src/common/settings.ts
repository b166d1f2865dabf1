import { settingVariable } from "#common/settingVariable.ts";
import { usualPorts } from "#common/usualPorts.ts";

/**
 * Every host name, key and address of the service, with defaults that point at the local service.
 * An environment variable sets one (`gatewayAddress` is WORKBENCH_GATEWAY_ADDRESS), and so does a
 * member of `settings.json` in the data folder. Main hands the result to its pages and children.
 * `{domain}` and `{port}` in a value stand for `domain` and `servicePort`.
 */
export const defaultSettings = {
  /** The marketplace's root domain: its cookies belong to it and all names beneath it. */
  domain: "orvlive.localhost",
  /** The local service answers all of its names on this one port. */
  servicePort: usualPorts.servicePort,
  /** Where the local service takes the pushed streams. */
  ingestPort: usualPorts.ingestPort,
  /** The program's own pages come from here; from the next free one below when it is taken. */
  pagePort: "18890",

  // the gateway and the pages of the marketplace, each in the online and the pre environment
  gatewayAddress: "http://h5api.m.{domain}:{port}",
  gatewayPreAddress: "http://h5api.mpre.{domain}:{port}",
  pageAddress: "http://m.{domain}:{port}",
  pagePreAddress: "http://mpre.{domain}:{port}",
  loginAddress: "http://login.{domain}:{port}",
  /** Where an outside messenger asks its users for their consent. */
  messengerAddress: "http://messenger.{domain}:{port}",
  livePlatformAddress: "http://live.{domain}:{port}",
  livePlatformPreAddress: "http://pre-live.{domain}:{port}",

  // what the service keeps for the program
  contentAddress: "http://content.{domain}:{port}",
  contentPreAddress: "http://pre-content.{domain}:{port}",
  configMockAddress: "http://config.{domain}:{port}",
  storageAddress: "http://storage.{domain}:{port}",
  /** Pictures that hosts have uploaded to the live platform. */
  pictureAddress: "http://storage.{domain}:{port}/ovlivestudio-public",
  avatarAddress: "http://avatar.{domain}:{port}",
  pushAddress: "ws://push.{domain}:{port}",
  /** Shown when a contest of several hosts begins. */
  contestStartVideoAddress: "http://content.{domain}:{port}/made/contests/start.webm",
  /** Where hosts who call each other find each other. */
  roomAddress: "ws://room.{domain}:{port}",
  updateAddress: "http://update.{domain}:{port}",
  logAddress: "http://log.{domain}:{port}",
  logPreAddress: "http://pre-log.{domain}:{port}",
  crashAddress: "http://crash.{domain}:{port}",
  crashPreAddress: "http://pre-crash.{domain}:{port}",
  minidumpAddress: "http://minidump.{domain}:{port}/minidump",
  errorTrackerAddress: "http://errors.{domain}:{port}",
  experienceTrackerAddress: "http://experience.{domain}:{port}",
  usageTrackerAddress: "http://usage.{domain}:{port}/record",
  crawlerReportAddress: "http://crawler.{domain}:{port}/ts",
  intranetAddress: "http://intranet.{domain}:{port}",
  computingPowerAddress: "http://power.{domain}:{port}",
  computingPowerPreAddress: "http://pre-power.{domain}:{port}",
  analyticsScriptAddress: "http://experience.{domain}:{port}/script/analytics.js",
  surveyStyleAddress: "http://content.{domain}:{port}/survey/3.0.15/index.css",
  securityScriptAddress: "http://content.{domain}:{port}/script/security.js",
  autoLoginScriptAddress: "http://content.{domain}:{port}/script/auto-login.js",

  // pages for the host's eyes
  helpAddress: "http://help.{domain}:{port}",
  documentsAddress: "http://documents.{domain}:{port}",

  /** Any text but the empty one: a phone and a capture card that show a test card can be chosen. */
  standInDevices: "",
  /** Any text but the empty one: the container window is used when the service wishes it. */
  containerWindow: "",

  /** The document that says who must update, in each environment; without one nobody is singled out. */
  forceUpdateConfigId: "",
  forceUpdatePreConfigId: "",

  /** The maker's Ed25519 key (SPKI, base64): with one, an update must be signed by it. */
  updateKey: "",

  // names by which the service knows this client; none of them is a secret
  crashMonitorId: "180020010101205937",
  clientAppKey: "73160594",
  gatewayAppKey: "60913025",
  loginLibraryAppKey: "8316",
  errorTrackerProject: "66666666",
  experienceTrackerProject: "orvlive-ZDV",
  messengerApplicationId: "wx7c30a9e41d8b26f0",
  accountMessageAccessKey: "mirvale-pod-k3x",
  accountMessageAccessToken: "mirvale-pod-k3x-zanpho",
  /** The push-message topic of all hosts is "ANCHOR-TOTAL-" and this. */
  anchorTopic: "5a0c3f1e-7d42-4b8e-9c61-2f3d8a9e7b04",
};

export type Settings = Readonly<typeof defaultSettings>;
type SettingName = keyof Settings;
const names = Object.keys(defaultSettings) as SettingName[];

export function resolveSettings(chosen: Readonly<Record<string, unknown>>): Settings {
  const result = { ...defaultSettings };
  for (const name of names) {
    const value = chosen[name];
    if (typeof value === "string" || typeof value === "number") result[name] = String(value);
  }
  for (const name of names)
    result[name] = result[name]
      .replaceAll("{domain}", result.domain)
      .replaceAll("{port}", result.servicePort);
  return result;
}

/** What main put into a page before its first script; Node's own processes read the environment. */
const surroundings = globalThis as {
  workbenchSettings?: Settings;
  process?: { env?: Record<string, string | undefined> };
};

export const settings: Settings =
  surroundings.workbenchSettings ??
  resolveSettings(
    Object.fromEntries(
      names.map((name) => [name, surroundings.process?.env?.[settingVariable(name)]]),
    ),
  );

/** Whether the program's own local service is the one that answers. */
export const usesLocalService = /^https?:\/\/[^/]*\.localhost(:|\/|$)/.test(
  settings.gatewayAddress,
);

/** Whether a host name or a cookie's domain is the marketplace's or lies beneath it. */
export function isMarketplaceDomain(domain: string): boolean {
  return `.${domain.replace(/^\./, "")}`.endsWith(`.${settings.domain}`);
}

/** Whether a message with that origin comes from a page of the marketplace: a link may have led its frame elsewhere. */
export function isMarketplaceOrigin(origin: string): boolean {
  const [, host] = /^https?:\/\/([^/:]+)/.exec(origin) ?? [];
  return host !== undefined && isMarketplaceDomain(host);
}
