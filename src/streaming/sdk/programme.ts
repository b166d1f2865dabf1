import { createAtom } from "mobx";

import { client } from "#platform/media/client/pageClient.ts";
import {
  type Item,
  itemsOf,
  type Programme,
  type Scene,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import type { Running } from "#platform/media/programme/running.ts";

const changes = createAtom("programme");
client.onProgrammeChange(() => changes.reportChanged());

/**
 * Everything the host has put together, as it is now. A component or reaction that reads it runs again
 * after each change, sixty times a second while something is dragged: let it read a `computed` of what it
 * needs, as the models' own fields are.
 */
export function programme(): Programme {
  changes.reportObserved();
  return client.programme();
}

const happenings = createAtom("running");
client.onRunningChange(() => happenings.reportChanged());

/** What is happening now. It changes several times a second: let a `computed` read it. */
export function running(): Running {
  happenings.reportObserved();
  return client.running();
}

/** What is happening in the host's call, as far as the workbench hears of it: it holds here at once. */
export const noteCall = (notes: Parameters<typeof client.NoteCall>[0]): void =>
  client.NoteCall(notes);

const layers = new WeakMap<Scene, ReadonlyMap<Uuid, Item>>();

/** A scene's layers by their sources, members of groups too. */
export function layersOf(scene: Scene): ReadonlyMap<Uuid, Item> {
  const known = layers.get(scene);
  if (known) return known;
  const found = new Map(itemsOf(scene).map((item) => [item.source, item]));
  layers.set(scene, found);
  return found;
}
