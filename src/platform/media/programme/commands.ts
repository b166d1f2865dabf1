/*
 * Turns a programme and a command into the next programme, without touching the one it was given.
 * The command's name picks a rule from a table, and the rule builds a copy with the help of the
 * small `with…` functions below, which hand on `undefined` when the object is missing, so that a
 * refusal reaches the caller. In director mode the viewers' scene is kept in `output`, apart from
 * the list of scenes, and steps that look for a scene or for its sources have to consider both. A
 * rule that may take the last layer of a source ends with `withoutLooseSources`, which clears away
 * what was released.
 */
import { SceneOrderMove } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { enlarged } from "#platform/media/programme/enlarged.ts";
import { changed, disbanded, moved, without } from "#platform/media/programme/order.ts";
import type { Size } from "#platform/media/programme/placement.ts";
import {
  type Cover,
  type Display,
  type DragLimit,
  type Filter,
  type Item,
  type ItemFlags,
  itemOf,
  itemsOf,
  type Meanwhile,
  type Meters,
  newSource,
  plainTransform,
  type Programme,
  type Scene,
  sceneOf,
  type Settings,
  type Sound,
  type Source,
  type Transform,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import { isOn } from "#platform/media/programme/settingValues.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import { placeTurned, turnScreen } from "#platform/media/programme/turnedScreen.ts";

/** Everything that can be done to a programme. `uuid` is the new object's, made by the sender. */
export type Command =
  /** Another host's take the place of all that is there; `cleared`: films that were over and had gone. */
  | { do: "openScenes"; programme: Programme; cleared: readonly Uuid[] }
  | { do: "createScene"; uuid: Uuid; name: string; internal?: boolean }
  /** The same sources with an order and transforms of their own. */
  | { do: "copyScene"; uuid: Uuid; scene: Uuid; name: string }
  | { do: "setScene"; scene: Uuid; name?: string; saved?: boolean }
  | { do: "removeScene"; scene: Uuid }
  | { do: "setCurrentScene"; scene: Uuid }
  | { do: "createSource"; uuid: Uuid; type: SourceType; name: string; settings?: Settings }
  /** `settings` are merged. The engine acts on each of these, also when no value differs. */
  | { do: "setSource"; source: Uuid; change: Partial<SourceChange> }
  | { do: "setSound"; source: Uuid; sound: Partial<Sound> }
  /** Its maker needs it no longer: it goes once no scene shows it. */
  | { do: "releaseSource"; source: Uuid }
  | { do: "createFilter"; uuid: Uuid; type: string; name: string; settings?: Settings }
  | { do: "setFilter"; filter: Uuid; settings?: Settings; visible?: boolean }
  | { do: "setMeanwhile"; filter: Uuid; meanwhile?: Meanwhile }
  | { do: "addFilter"; source: Uuid; filter: Uuid }
  | { do: "removeFilter"; source: Uuid; filter: Uuid }
  | { do: "moveFilter"; filter: Uuid; by: -1 | 1 }
  | { do: "releaseFilter"; filter: Uuid }
  /** On top. `onAir`: in director mode the viewers see it at once. */
  | { do: "addItem"; scene: Uuid; source: Uuid; onAir?: boolean }
  /** A group goes with its members. */
  | { do: "removeItem"; scene: Uuid; source: Uuid }
  | { do: "moveItem"; scene: Uuid; source: Uuid; over: Uuid; order: SceneOrderMove }
  | { do: "disbandGroup"; scene: Uuid; group: Uuid }
  /** Without a scene: everywhere, and wherever the source is added later. */
  | { do: "setFlags"; scene?: Uuid; source: Uuid; flags: Partial<ItemFlags> }
  | { do: "setTransform"; scene: Uuid; source: Uuid; transform: Partial<Transform> }
  | { do: "setDragLimit"; scene: Uuid; source: Uuid; limit: DragLimit }
  /** `uuid`: the output scene's own, while director mode is on. */
  | { do: "setDirector"; on: true; uuid: Uuid }
  | { do: "setDirector"; on: false }
  /** The viewers get the current scene; `duration` 0 is a cut. */
  | { do: "transition"; duration: number }
  /** The same for one source of the current scene. */
  | { do: "transitionSource"; source: Uuid }
  /** Without a cover the programme is to be seen and heard again. */
  | { do: "setCover"; cover?: Cover }
  | { do: "setPure"; pure?: NonNullable<Programme["pure"]> }
  | { do: "setStream"; settings: Settings }
  /** The sizes of pictures that the turned stream has waited for. */
  | { do: "placeTurned"; sizes: Readonly<Record<Uuid, Size>> }
  | { do: "createDisplay"; display: Display }
  | { do: "setDisplay"; display: Uuid; change: Partial<Omit<Display, "uuid">> }
  | { do: "removeDisplay"; display: Uuid }
  | { do: "setMeters"; key: string; meters?: Meters }
  | { do: "setValue"; key: string; value: string };

/**
 * What setSource may change. Sound, flags, filters and the release have commands of their own, and
 * the type stays as it was created.
 */
type SourceChange = Pick<
  Source,
  | "name"
  | "settings"
  | "saved"
  | "scaleFilter"
  | "deinterlaceMode"
  | "deinterlaceFieldOrder"
  | "placedFor"
  | "ending"
>;

/**
 * The programme after the command. Nothing when it cannot be carried out: an object is missing, a
 * name is taken, a group would stand in a group. The programme is then as it was.
 */
export function applyCommand(programme: Programme, command: Command): Programme | undefined {
  // The compiler cannot see that the rule found belongs to this very command, hence the cast. It
  // holds because the name is read from the command itself.
  const carryOut = rules[command.do] as Rule<Command["do"]>;
  return carryOut(programme, command);
}

/** All of them in order; those that cannot be carried out are left out. */
export function applyCommands(programme: Programme, commands: readonly Command[]): Programme {
  // Each command works on the result of the one before, so a list can create a source and then add
  // it to a scene. The caller does not learn which ones were left out.
  return commands.reduce((before, command) => applyCommand(before, command) ?? before, programme);
}

/**
 * `Extract` gives a rule just the commands of its name; for setDirector these are two, told apart
 * by `on`.
 */
type Rule<Name extends Command["do"]> = (
  programme: Programme,
  command: Extract<Command, { do: Name }>,
) => Programme | undefined;

/**
 * The mapped type asks for one rule for each name in `Command`: a new command without a rule does
 * not compile.
 */
const rules: { [Name in Command["do"]]: Rule<Name> } = {
  // what windows show and measure is theirs, and a cover is over whatever is shown
  openScenes: ({ displays, meters, cover }, { programme }) =>
    withCover({ ...programme, displays, meters }, cover),

  createScene: (programme, { uuid, name, internal = false }) =>
    sceneOf(programme, uuid)
      ? undefined
      : {
          ...programme,
          scenes: [...programme.scenes, { uuid, name, saved: !internal, internal, items: [] }],
        },
  // Both scenes share one list of items at first. They part with the first change, because a
  // change puts a new list into its own scene and leaves the old list alone.
  copyScene(programme, { uuid, scene, name }) {
    const original = sceneOf(programme, scene);
    if (!original || sceneOf(programme, uuid)) return undefined;
    const copy = { ...original, uuid, name, saved: true };
    return { ...programme, scenes: [...programme.scenes, copy] };
  },
  setScene: (programme, { scene, name, saved }) =>
    withScene(programme, scene, (old) => ({
      ...old,
      name: name ?? old.name,
      saved: saved ?? old.saved,
    })),
  removeScene(programme, { scene }) {
    const scenes = programme.scenes.filter((other) => other.uuid !== scene);
    // Nothing was filtered out, so there is no such scene. The viewers' scene is not in this list
    // and cannot be removed here.
    if (scenes.length === programme.scenes.length) return undefined;
    // No other scene is chosen in its place; that takes a setCurrentScene.
    const currentScene = programme.currentScene === scene ? "" : programme.currentScene;
    return withoutLooseSources({ ...programme, scenes, currentScene });
  },
  // Looks only through the list of scenes, so the viewers' own scene cannot become the current
  // one.
  setCurrentScene: (programme, { scene }) =>
    programme.scenes.some((other) => other.uuid === scene)
      ? { ...programme, currentScene: scene }
      : undefined,

  createSource(programme, { uuid, type, name, settings }) {
    // `hasOwn` also gives the right answer for a name that every object inherits, such as
    // `toString`.
    if (Object.hasOwn(programme.sources, uuid)) return undefined;
    const plain = newSource(uuid, type, name, settings);
    // The sound takes over `muted` from the settings only here. Later it is changed by setSound; a
    // setSource with `muted` alters the settings and not the sound.
    const source = { ...plain, sound: { ...plain.sound, muted: isOn(settings?.["muted"]) } };
    return { ...programme, sources: { ...programme.sources, [uuid]: source } };
  },
  // `settings` comes last because `...change` would otherwise put the few new settings in place of
  // all the old ones. Merging goes one level deep: a nested object is replaced whole.
  setSource: (programme, { source, change }) =>
    withSource(programme, source, (old) => ({
      ...old,
      ...change,
      settings: change.settings ? { ...old.settings, ...change.settings } : old.settings,
    })),
  setSound: (programme, { source, sound }) =>
    withSource(programme, source, (old) => ({ ...old, sound: { ...old.sound, ...sound } })),
  releaseSource(programme, { source }) {
    // The mark has to be set before loose sources are looked for. If a scene still shows the
    // source, the mark stays, and a later removeItem, removeScene or transition ends it.
    const released = withSource(programme, source, (old) => ({ ...old, released: true }));
    return released && withoutLooseSources(released);
  },

  // A new filter belongs to no source until addFilter, and is kept meanwhile even though nothing
  // uses it.
  createFilter: (programme, { uuid, type, name, settings = {} }) =>
    Object.hasOwn(programme.filters, uuid)
      ? undefined
      : withFilter(programme, { uuid, type, name, settings, visible: true }),
  setFilter(programme, { filter, settings, visible }) {
    const old = programme.filters[filter];
    return (
      old &&
      withFilter(programme, {
        ...old,
        settings: settings ? { ...old.settings, ...settings } : old.settings,
        visible: visible ?? old.visible,
        meanwhile: withoutSet(old.meanwhile, settings),
      })
    );
  },
  setMeanwhile(programme, { filter, meanwhile }) {
    const old = programme.filters[filter];
    return old && withFilter(programme, { ...old, meanwhile });
  },
  addFilter(programme, { source, filter }) {
    // A filter has one source at most. `holderOf` stops at the first it finds, and a source that
    // goes takes its filters along, which would rob a second holder.
    if (!programme.filters[filter] || holderOf(programme, filter)) return undefined;
    return withSource(programme, source, (old) => ({ ...old, filters: [...old.filters, filter] }));
  },
  // The filter only leaves the source. It stays in the programme, to be added elsewhere or ended
  // by releaseFilter.
  removeFilter(programme, { source, filter }) {
    if (!programme.sources[source]?.filters.includes(filter)) return undefined;
    return withSource(programme, source, (old) => ({
      ...old,
      filters: old.filters.filter((other) => other !== filter),
    }));
  },
  moveFilter(programme, { filter, by }) {
    const holder = holderOf(programme, filter);
    const from = holder?.filters.indexOf(filter) ?? -1;
    // Past either end there is no neighbour: the first filter moved by -1 looks at index -1, finds
    // nothing and is refused.
    if (!holder || !holder.filters[from + by]) return undefined;
    // The target index holds for the list without the filter: in `f g h`, moving `f` by 1 leaves
    // `g h`, and putting it in at 1 gives `g f h`.
    const filters = holder.filters.toSpliced(from, 1).toSpliced(from + by, 0, filter);
    return withSource(programme, holder.uuid, (old) => ({ ...old, filters }));
  },
  releaseFilter(programme, { filter }) {
    // Refused while a source holds it, which would otherwise name a filter that is gone;
    // removeFilter comes first.
    if (!programme.filters[filter] || holderOf(programme, filter)) return undefined;
    return { ...programme, filters: omit(programme.filters, [filter]) };
  },

  addItem(programme, { scene, source: uuid, onAir = false }) {
    const source = programme.sources[uuid];
    const target = sceneOf(programme, scene);
    if (!source || !target) return undefined;
    const { output } = programme;
    const isNew = !itemOf(target, uuid);
    // The layer may be missing from the edited scene, from the viewers' one, or from both; the
    // command is refused only when there is nothing to add to either.
    const goesOut = onAir && output !== undefined && !itemOf(output, uuid);
    if (!isNew && !goesOut) return undefined;
    // A layer that the scene has already goes out as it is, with its transform and flags, and not
    // as a fresh one.
    const item = itemOf(target, uuid) ?? newItem(source);
    const added = isNew ? withItems(programme, scene, [item, ...target.items]) : programme;
    // When the named scene is the viewers' own, the step before has added the layer; a second time
    // would double it.
    return goesOut && output.uuid !== scene
      ? withItems(added, output.uuid, [item, ...output.items])
      : added;
  },
  removeItem(programme, { scene, source }) {
    // A missing scene counts as an empty one, in which nothing is found to take. The result of
    // `withItems` is therefore not checked again.
    const taken = without(sceneOf(programme, scene)?.items ?? [], source);
    return taken && withoutLooseSources(withItems(programme, scene, taken.rest));
  },
  moveItem: (programme, { scene, source, over, order }) =>
    withItems(
      programme,
      scene,
      moved(sceneOf(programme, scene)?.items ?? [], { source, over, order }),
    ),
  disbandGroup(programme, { scene, group }) {
    const after = withItems(
      programme,
      scene,
      disbanded(sceneOf(programme, scene)?.items ?? [], group),
    );
    // The group's own source has lost its place in this scene, so it may go now if it was
    // released.
    return after && withoutLooseSources(after);
  },
  setFlags(programme, { scene, source, flags }) {
    const set = (item: Item) => ({ ...item, ...flags });
    if (scene !== undefined) return withItem(programme, scene, source, set);
    // The source keeps the flags, too, since `newItem` copies them from there into layers that are
    // added later.
    const after = withSource(programme, source, (old) => ({
      ...old,
      flags: { ...old.flags, ...flags },
    }));
    // This includes the viewers' scene, so in director mode they see such a change without a
    // transition.
    return after && everyScene(after, (old) => changed(old.items, source, set));
  },
  // `turned` is taken off the item and put back only if it has an `after`; spreading a missing
  // value adds no key.
  setTransform: (programme, { scene, source, transform }) =>
    withItem(programme, scene, source, ({ turned, ...item }) => ({
      ...item,
      ...(turned?.after && { turned }), // a place that is given need not be sought
      transform: { ...item.transform, ...transform },
    })),
  setDragLimit: (programme, { scene, source, limit }) =>
    withItem(programme, scene, source, (item) => ({ ...item, dragLimit: limit })),

  setDirector(programme, command) {
    // Leaving director mode drops the viewers' scene, which may have been the last to show a
    // released source. It is carried out also when the mode is already off.
    if (!command.on) return withoutLooseSources(withOutput(programme, undefined));
    const current = sceneOf(programme, programme.currentScene);
    if (!current || programme.output) return undefined;
    // The viewers begin with just what the current scene shows. From here on, edits to that scene
    // no longer reach them by themselves.
    return withOutput(programme, { ...current, uuid: command.uuid });
  },
  transition(programme) {
    const current = sceneOf(programme, programme.currentScene);
    if (!current || !programme.output) return undefined;
    // The viewers' scene keeps its own uuid, so commands that name it still find it after the
    // transition.
    const output = { ...current, uuid: programme.output.uuid };
    return withoutLooseSources(withOutput(programme, output));
  },
  transitionSource(programme, { source }) {
    const { output } = programme;
    const current = sceneOf(programme, programme.currentScene);
    const item = itemOf(current, source);
    if (!output || !current || !item) return undefined;
    // A layer that the viewers have already is replaced where it stands and takes on its new
    // transform; one that they lack is fitted in by `joined`.
    const items =
      changed(output.items, source, () => item) ?? joined(output, item, itemsOf(current));
    return withOutput(programme, { ...output, items });
  },
  setCover: (programme, { cover }) => withCover(programme, cover),
  setPure(programme, { pure }) {
    // The key is taken out altogether, so that an absent `pure` is not left behind as one that is
    // `undefined`.
    const { pure: _, ...rest } = programme;
    return pure ? { ...rest, pure } : rest;
  },
  setStream(programme, { settings }) {
    const stream = { ...programme.stream, ...settings };
    const [before, after] = [streamFormat(programme.stream), streamFormat(stream)];
    // Compares upright with lying: from 1080x1920 to 1920x1080 the two sides are false and true. A
    // change of size in the same command is left to `turnScreen`, which gets both formats.
    if (before.width > before.height !== after.width > after.height)
      return { ...turnScreen(programme, before, after), stream };
    // From 1080 to 720 wide this is 2/3, and an x of 540 becomes 360. The width alone is enough as
    // long as the shape stays the same.
    const factor = after.width / before.width;
    return { ...(factor === 1 ? programme : enlarged(programme, factor)), stream };
  },
  placeTurned: (programme, { sizes }) =>
    placeTurned(programme, streamFormat(programme.stream), sizes),

  // A display under a uuid that exists is replaced and not refused, unlike a scene, a source or a
  // filter.
  createDisplay: (programme, { display }) => ({
    ...programme,
    displays: { ...programme.displays, [display.uuid]: display },
  }),
  setDisplay(programme, { display, change }) {
    const old = programme.displays[display];
    if (!old) return undefined;
    return { ...programme, displays: { ...programme.displays, [display]: { ...old, ...change } } };
  },
  removeDisplay: (programme, { display }) =>
    programme.displays[display] && {
      ...programme,
      displays: omit(programme.displays, [display]),
    },
  // Without meters the key is removed; a key that was not there is no failure.
  setMeters: (programme, { key, meters }) => ({
    ...programme,
    meters: meters ? { ...programme.meters, [key]: meters } : omit(programme.meters, [key]),
  }),
  setValue: (programme, { key, value }) => ({
    ...programme,
    values: { ...programme.values, [key]: value },
  }),
};

function newItem({ uuid, type, flags }: Source): Item {
  const item = { source: uuid, transform: plainTransform, ...flags };
  // The empty list marks the item as a group from the start. Without it, it would count as a plain
  // layer.
  return type === SourceType.GROUP ? { ...item, members: [] } : item;
}

/** The viewers' layers with one more: just above the one that it covers in its own scene, or on top. */
function joined({ items }: Scene, item: Item, layers: readonly Item[]): readonly Item[] {
  // Groups are passed over as neighbours, but the members of the viewers' groups count, each by
  // its source.
  const isOnAir = ({ source, members }: Item) =>
    !members && items.some((each) => (each.members ?? [each]).some((one) => one.source === source));
  // Found by identity: `item` has to be the very object that stands in `layers`, not a copy.
  const place = layers.indexOf(item);
  // The nearest layer further down that the viewers have as well. With `d c e b` here and `d a b`
  // there, `e` finds `b` and the viewers get `d a e b`. A layer that is on top of its own scene
  // needs no search.
  const below = place > 0 ? layers.slice(place + 1).find(isOnAir) : undefined;
  const onTop = [item, ...items];
  const order = SceneOrderMove.ORDER_MOVE_UP;
  // The layer is put on top first because `moved` shifts only what is in the list. If it refuses,
  // as for a group beside a member, the layer stays on top.
  return (below && moved(onTop, { source: item.source, over: below.source, order })) ?? onTop;
}

function withCover(programme: Programme, cover: Cover | undefined): Programme {
  const { cover: _, ...rest } = programme;
  return cover ? { ...rest, cover } : rest;
}

/**
 * Whether `output` is there is what tells director mode, so switching it off removes the key.
 */
function withOutput(programme: Programme, output: Scene | undefined): Programme {
  const { output: _, ...rest } = programme;
  return output ? { ...rest, output } : rest;
}

function withScene(
  programme: Programme,
  uuid: Uuid,
  change: (scene: Scene) => Scene,
): Programme | undefined {
  // The viewers' scene is asked first, as it is not in the list; through this, commands for layers
  // work on it by its uuid.
  if (programme.output?.uuid === uuid) return withOutput(programme, change(programme.output));
  if (!programme.scenes.some((scene) => scene.uuid === uuid)) return undefined;
  const scenes = programme.scenes.map((scene) => (scene.uuid === uuid ? change(scene) : scene));
  return { ...programme, scenes };
}

/**
 * With a list that is certain, the result is typed as certain, too. That holds only for a scene
 * that exists, which the caller has to know beforehand.
 */
function withItems(programme: Programme, scene: Uuid, items: readonly Item[]): Programme;
function withItems(
  programme: Programme,
  scene: Uuid,
  items: readonly Item[] | undefined,
): Programme | undefined;
function withItems(programme: Programme, scene: Uuid, items: readonly Item[] | undefined) {
  return items && withScene(programme, scene, (old) => ({ ...old, items }));
}

function withItem(
  programme: Programme,
  scene: Uuid,
  source: Uuid,
  change: (item: Item) => Item,
): Programme | undefined {
  // A missing scene is treated as one without layers: `changed` finds no such source there, and
  // the command is refused.
  return withItems(
    programme,
    scene,
    changed(sceneOf(programme, scene)?.items ?? [], source, change),
  );
}

function everyScene(
  programme: Programme,
  itemsAfter: (scene: Scene) => readonly Item[] | undefined,
): Programme {
  // A scene without the source gives no new list and keeps its own, so one scene's miss does not
  // refuse the whole command.
  const change = (scene: Scene) => ({ ...scene, items: itemsAfter(scene) ?? scene.items });
  const after = { ...programme, scenes: programme.scenes.map(change) };
  return programme.output ? { ...after, output: change(programme.output) } : after;
}

function withSource(
  programme: Programme,
  uuid: Uuid,
  change: (source: Source) => Source,
): Programme | undefined {
  const source = programme.sources[uuid];
  return source && { ...programme, sources: { ...programme.sources, [uuid]: change(source) } };
}

function withFilter(programme: Programme, filter: Filter): Programme {
  return { ...programme, filters: { ...programme.filters, [filter.uuid]: filter } };
}

/** What the host has set since then counts. */
function withoutSet(meanwhile: Meanwhile | undefined, set: Settings = {}): Meanwhile | undefined {
  // Settings that were just set are no longer overridden: with `x` and `y` held and `x` set, only
  // `y` is left.
  const settings = omit(meanwhile?.settings ?? {}, Object.keys(set));
  // Once nothing is left to override, the whole entry goes.
  return meanwhile && Object.keys(settings).length > 0 ? { ...meanwhile, settings } : undefined;
}

function holderOf(programme: Programme, filter: Uuid): Source | undefined {
  return Object.values(programme.sources).find((source) => source.filters.includes(filter));
}

/** Released sources that no scene shows any more go, and their filters with them. */
function withoutLooseSources(programme: Programme): Programme {
  // What only the viewers still see counts as shown; otherwise a source removed in director mode
  // would vanish for them before the transition.
  const scenes = programme.output ? [...programme.scenes, programme.output] : programme.scenes;
  const shown = new Set(scenes.flatMap((scene) => itemsOf(scene).map((item) => item.source)));
  // Three things must come together: released, not a default device, and in no scene. A source
  // that was just created stays, though no scene shows it yet.
  const loose = Object.values(programme.sources).filter(
    (source) => source.released && !source.isDefaultDevice && !shown.has(source.uuid),
  );
  // With nothing to clear away, the same object is handed back and not a copy.
  if (loose.length === 0) return programme;
  return {
    ...programme,
    sources: omit(
      programme.sources,
      loose.map((source) => source.uuid),
    ),
    filters: omit(
      programme.filters,
      loose.flatMap((source) => source.filters),
    ),
  };
}

/**
 * Gives a new record and leaves the old one whole; keys that it does not have do no harm.
 */
function omit<Value>(
  record: Readonly<Record<string, Value>>,
  keys: readonly string[],
): Record<string, Value> {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key)));
}
