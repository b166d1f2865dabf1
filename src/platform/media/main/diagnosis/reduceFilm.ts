import { makeSmaller, readFilm } from "#platform/media/main/diagnosis/films.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import { localFileOf } from "#platform/media/programme/settingValues.ts";

/** Makes a smaller film of a source's and lets it play that one. The host's own file stays as it is. */
export async function reduceFilm(
  session: Session,
  uuid: Uuid,
  folder: string,
  log: (text: string) => void,
): Promise<boolean> {
  const source = session.programme.sources[uuid];
  const film = source ? localFileOf(source) : "";
  if (!film || (await readFilm(film))?.isTransparent !== false) return false;
  try {
    const smaller = await makeSmaller(film, folder);
    const now = session.programme.sources[uuid];
    if (!now || localFileOf(now) !== film) return false; // the host has chosen another meanwhile
    const named = Object.entries(now.settings).filter(([, value]) => isPath(value, film));
    const settings = Object.fromEntries(named.map(([name]) => [name, smaller]));
    session.apply([{ do: "setSource", source: uuid, change: { settings } }]);
    return true;
  } catch (error) {
    log(`no smaller film: ${String(error)}`);
    return false;
  }
}

const isPath = (value: unknown, path: string) =>
  typeof value === "string" && value.replace(/^file:\/\//i, "") === path;
