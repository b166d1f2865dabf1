import type { Session } from "#platform/media/main/session.ts";
import { entriesOf, pactl, type SoundServer } from "#platform/media/main/soundServer.ts";

/**
 * Tells the engine of microphones that come and go: the browser sees them only when it looks. Where a recorded
 * one goes the server records another, and stays with it when the first comes back.
 */
export function watchMicrophones(server: SoundServer, session: Session): void {
  let known = new Map<string, readonly string[]>();
  server.follow(["source", "server"], async () => {
    const found = Promise.all([pactl("list", "sources"), pactl("get-default-source")]);
    const [list, chosen] = await found.catch(() => ["", ""]); // the server has ended
    const before = known;
    known = microphonesIn(list, chosen);
    const gone = [...before].flatMap(([number, names]) => (known.has(number) ? [] : names));
    const isNew = [...known.keys()].some((number) => !before.has(number));
    if (isNew || gone.length > 0) session.request({ ask: "microphones", gone }).catch(() => {}); // the next engine opens them anew
  });
}

/** The names under which the engine knows them, by the server's numbers; one that comes back has a new one. */
function microphonesIn(list: string, chosen: string): Map<string, readonly string[]> {
  return new Map(
    [...entriesOf(list)].map(([number, entry]) => {
      const [, name] = /^\tName: (.*)$/m.exec(entry) ?? [];
      const [, description = ""] = /^\tDescription: (.*)$/m.exec(entry) ?? [];
      return [number, name === chosen ? [description, "default"] : [description]];
    }),
  );
}
