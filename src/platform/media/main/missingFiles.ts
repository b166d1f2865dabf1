import { access } from "node:fs/promises";
import { setTimeout as sleep } from "node:timers/promises";

import { itemsOf, type Programme } from "#platform/media/programme/programme.ts";
import { localFileOf } from "#platform/media/programme/settingValues.ts";
import type { MissingFiles } from "#platform/media/protocol.ts";

/** Pictures and videos of the host's scenes whose files are gone. A live does not wait for the disk. */
export async function missingFiles({ scenes, sources }: Programme): Promise<MissingFiles[]> {
  const gone = new Set<string>();
  for (const path of new Set(Object.values(sources).map(localFileOf)))
    if (path && !(await isThere(path))) gone.add(path);
  return scenes
    .map((scene) => ({
      uuid: scene.uuid,
      name: scene.name,
      sources: itemsOf(scene).flatMap((item) => {
        const source = sources[item.source];
        const path = source ? localFileOf(source) : "";
        return source && gone.has(path) ? [{ uuid: source.uuid, name: source.name, path }] : [];
      }),
    }))
    .filter((scene) => scene.sources.length > 0);
}

/** A share that was lost may never answer: its files count as gone. */
const PATIENCE = 1000;
/** Four files at most are asked for at a time in all of main, and others need one of the places. */
const MOST_LOOKS = 3;
const looks = new Map<string, Promise<boolean>>();

async function isThere(path: string): Promise<boolean> {
  let look = looks.get(path);
  if (!look) {
    if (looks.size >= MOST_LOOKS) return false;
    look = access(path)
      .then(
        () => true,
        () => false,
      )
      .finally(() => looks.delete(path));
    looks.set(path, look);
  }
  return Promise.race([look, sleep(PATIENCE, false, { ref: false })]);
}
