/** One thing that a tracker tells, whichever way it was packed. */
export interface ToldEvent {
  /** Its name, or what kind of record it is. */
  event: string;
  account: string;
  version: string;
  page: string;
  /** All else that was told. */
  fields: Readonly<Record<string, string>>;
}

type Texts = Record<string, string>;

/** Reads what was sent to a log key; nothing where it is in none of the trackers' forms. */
export function readRecord(path: string, content: unknown): ToldEvent[] {
  if (path === "/record") return [usageEvent(content as Texts)];
  const { gokey, gmkey, ...sender } = (content ?? {}) as Texts;
  if (typeof gokey !== "string") return [];
  if (path.startsWith("/oqt.")) return experienceEvents(decodeURIComponent(gokey));
  if (path.startsWith("/vexo.")) return [monitorEvent(gokey)];
  const { uid = "", version = "", page = "", exdata = "{}", time: _, ...rest } = sender;
  const { zdv_version: _version, ...extra } = JSON.parse(exdata) as Texts;
  const fields = { ...rest, ...extra, ...texts(decodeURIComponent(gokey)) };
  return [{ event: `${gmkey} ${path}`, account: uid, version: version, page, fields }];
}

/** Of the workbench, which packs an event into "data", or of the process beside it. */
function usageEvent({ event = "", user_id = "", version = "", data = "{}", ...rest }: Texts) {
  const told = data.startsWith("{") ? (JSON.parse(data) as UsageData) : { page_name: data };
  const { arg1, btn_name, page_name = "", monitor_map_info = {} } = told;
  const fields = { ...rest, kind: event, ...monitor_map_info };
  return { event: arg1 ?? btn_name ?? event, account: user_id, version, page: page_name, fields };
}

interface UsageData {
  readonly arg1?: string;
  readonly btn_name?: string;
  readonly page_name?: string;
  readonly monitor_map_info?: Texts;
}

/** The tracker's configuration once, then its records in the field "msg". */
function experienceEvents(payload: string): ToldEvent[] {
  const { msg = "", uid = "", version = "", origin_url = "", ...config } = texts(payload);
  return msg.split("|").map((record) => {
    const { p1, type = "", ...fields } = texts(record);
    return {
      event: type === "event" ? (p1 ?? "") : type,
      account: uid,
      version,
      page: pageOf(origin_url),
      fields: { ...fields, ...(type !== "event" && p1 && { p1 }), env: config["env"] ?? "" },
    };
  });
}

/** The monitor encodes each value twice, and what it tells comes after where and by whom. */
function monitorEvent(query: string): ToldEvent {
  const told = Object.entries(texts(query))
    .toReversed()
    .map(([key, value]) => [key, decodeURIComponent(value)]);
  const {
    type = "",
    uid = "",
    version = "",
    origin_url = "",
    ...fields
  } = Object.fromEntries(told) as Texts;
  return { event: type, account: uid, version, page: pageOf(origin_url), fields };
}

const texts = (query: string): Texts => Object.fromEntries(new URLSearchParams(query));

function pageOf(address: string): string {
  return /\/([\w-]+)\.html/.exec(address)?.[1] ?? (address || "main");
}
