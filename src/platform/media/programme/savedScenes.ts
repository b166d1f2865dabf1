/*
 * Reduces a programme to plain data worth keeping, and builds a programme from such data again. On
 * the way out the scenes are trimmed first; which sources, filters and cleared films go along
 * follows from what is left in them. On the way in the order is the reverse, filters, sources,
 * scenes, because each step drops references to entries that the step before did not yield. The
 * readers answer with an array of one entry or none, so that flatMap removes what cannot be used.
 */
import { MediaPlayState } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { isValueOf } from "#common/text.ts";
import {
  emptyProgramme,
  type Filter,
  type Item,
  itemsOf,
  newSource,
  plainSound,
  plainTransform,
  type Programme,
  type Scene,
  type Source,
} from "#platform/media/programme/programme.ts";
import { applyReport, nothingRunning, type Running } from "#platform/media/programme/running.ts";

/** With what had become of his films by then. */
export interface Kept {
  readonly programme: Programme;
  readonly running: Running;
}

export const nothingKept: Kept = { programme: emptyProgramme, running: nothingRunning };

/**
 * What a host keeps from one start to the next: his scenes with their sources and filters, the sound
 * devices' settings, the stream's. Displays, meters and what was never meant to stay are left out.
 */
export function savedPart({ programme, running }: Kept): unknown {
  const keptSources = Object.values(programme.sources).filter(isSaved);
  // An item goes when its source is missing, not saved or ending. Members of a group are sifted in
  // the same way; a group that loses all of them stays, with an empty list.
  const isKept = ({ source }: Item) => isSaved(programme.sources[source]);
  const keptPart = (scene: Scene): Scene => ({
    ...scene,
    items: scene.items.filter(isKept).map((item) => ({
      ...item,
      selected: false,
      ...(item.members && { members: item.members.filter(isKept) }),
    })),
  });
  // Scenes are chosen by their own flags. The output is trimmed like them, but kept whatever its
  // flags say.
  const scenes = programme.scenes.filter((scene) => scene.saved && !scene.internal).map(keptPart);
  const output = programme.output && keptPart(programme.output);
  // The output counts too: a source that stands only there must be written, or its item would find
  // no source on reading and be dropped.
  const shown = sourcesIn(output ? [...scenes, output] : scenes);
  // Default devices stay although no item shows them, otherwise their settings would be lost.
  const sources = keptSources.filter(
    ({ uuid, isDefaultDevice }) => isDefaultDevice || shown.has(uuid),
  );
  return {
    version: 1,
    scenes,
    sources,
    filters: sources.flatMap((source) =>
      source.filters.map((uuid) => ({ ...programme.filters[uuid], meanwhile: undefined })),
    ),
    currentScene: programme.currentScene,
    output,
    cleared: sources.flatMap(({ uuid }) => (running.sources[uuid]?.isCleared ? uuid : [])),
    stream: programme.stream,
    values: programme.values,
  };
}

const isSaved = (source: Source | undefined) => source?.saved === true && !source.ending;

const sourcesIn = (scenes: readonly Scene[]): ReadonlySet<string> =>
  new Set(scenes.flatMap((scene) => itemsOf(scene).map((item) => item.source)));

/**
 * The programme of such a file. Nothing when it is none at all; a single entry that cannot be used is
 * left out, and members that an older file lacks get their usual values.
 */
export function fromSaved(value: unknown): Kept | undefined {
  if (!isRecord(value) || !Array.isArray(value["scenes"]) || !Array.isArray(value["sources"]))
    return undefined;
  // Must come before the sources, whose filter lists are checked against it.
  const filters = byUuid(list(value["filters"]).flatMap(readFilter));
  // Each uuid left in a source's list leads to a filter. Object.hasOwn keeps inherited names such
  // as "constructor" from passing as one.
  const sources = byUuid(
    list(value["sources"])
      .flatMap(readSource)
      .map((source) => ({
        ...source,
        filters: source.filters.filter((uuid) => Object.hasOwn(filters, uuid)),
      })),
  );
  const scenes = value["scenes"].flatMap((scene: unknown) => readScene(scene, sources));
  // An absent output reads as an empty array, which leaves this undefined.
  const [output] = readScene(value["output"], sources);
  const current = text(value["currentScene"]);
  // Taken from the scenes without the output. If A stands in a scene and B only in the output, A
  // gets released: false and B released: true.
  const ofHost = sourcesIn(scenes);
  // what only the viewers still have goes with their picture
  const held = Object.values(sources).map((source) => ({
    ...source,
    released: !source.isDefaultDevice && !ofHost.has(source.uuid),
  }));
  // Without a single usable scene the output is dropped as well. A current scene that did not
  // survive gives way to the first one, or to an empty uuid when there is none.
  const programme = {
    ...emptyProgramme,
    scenes,
    ...(output && scenes.length > 0 && { output }),
    sources: { ...emptyProgramme.sources, ...byUuid(held) },
    filters,
    currentScene: scenes.some((scene) => scene.uuid === current)
      ? current
      : (scenes[0]?.uuid ?? ""),
    stream: record(value["stream"]),
    values: record(value["values"]) as Record<string, string>,
  };
  return { programme, running: withCleared(list(value["cleared"]).map(text)) };
}

/** These films were over and had taken their pictures away: they wait until the host wants them again. */
export const withCleared = (films: readonly string[]): Running => {
  const facts = { isCleared: true, media: MediaPlayState.ENDED };
  return applyReport(nothingRunning, {
    sources: Object.fromEntries(films.map((uuid) => [uuid, facts])),
  });
};

function readScene(value: unknown, sources: Readonly<Record<string, Source>>): Scene[] {
  if (!isRecord(value) || !text(value["uuid"])) return [];
  // The order of the spreads matters: the source's flags fill what the item lacks, the item's own
  // values lie over them, and the members after that replace whatever the file said. Groups read
  // their members through this same function.
  const readItem = (item: unknown): Item[] => {
    if (!isRecord(item)) return [];
    const source = sources[text(item["source"])];
    if (!source) return [];
    const members = source.type === SourceType.GROUP && {
      members: list(item["members"]).flatMap(readItem),
    };
    return [
      {
        ...source.flags,
        ...(item as Partial<Item>),
        source: source.uuid,
        selected: false,
        transform: { ...plainTransform, ...record(item["transform"]) },
        ...members,
      },
    ];
  };
  return [
    {
      uuid: text(value["uuid"]),
      name: text(value["name"]),
      saved: true,
      internal: false,
      items: list(value["items"]).flatMap(readItem),
    },
  ];
}

/**
 * The usual values lie beneath the file's, and the nested objects are merged one by one, since a
 * plain spread would replace a whole sound or flags object by an incomplete one. Filter entries
 * that are not text become empty here and fall out in fromSaved, as no filter has an empty uuid.
 */
function readSource(value: unknown): Source[] {
  if (!isRecord(value) || !text(value["uuid"]) || !isValueOf(SourceType, value["type"])) return [];
  const usual = newSource(text(value["uuid"]), value["type"], text(value["name"]));
  return [
    {
      ...usual,
      ...(value as Partial<Source>),
      settings: record(value["settings"]),
      sound: { ...plainSound, ...record(value["sound"]) },
      flags: { ...usual.flags, ...record(value["flags"]) },
      filters: list(value["filters"]).map(text),
      // nobody holds it yet
      released: false,
    },
  ];
}

/**
 * Only an explicit false hides a filter; one without the member is visible.
 */
function readFilter(value: unknown): Filter[] {
  if (!isRecord(value) || !text(value["uuid"]) || !text(value["type"])) return [];
  return [
    {
      uuid: text(value["uuid"]),
      type: text(value["type"]),
      name: text(value["name"]),
      settings: record(value["settings"]),
      visible: value["visible"] !== false,
    },
  ];
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
const record = (value: unknown) => (isRecord(value) ? value : {});
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const text = (value: unknown) => (typeof value === "string" ? value : "");
/**
 * Of several entries with the same uuid the last one wins.
 */
const byUuid = <Entry extends { uuid: string }>(entries: readonly Entry[]) =>
  Object.fromEntries(entries.map((entry) => [entry.uuid, entry])) as Record<string, Entry>;
