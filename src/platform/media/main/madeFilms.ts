import { join } from "node:path";

import type { Messages } from "#platform/desktop/main/contract.ts";
import { makeSmaller, readFilm, removeUnusedFilms } from "#platform/media/main/diagnosis/films.ts";
import { reduceFilm } from "#platform/media/main/diagnosis/reduceFilm.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import { PlayableFilms } from "#platform/media/main/playableFilms.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Programme } from "#platform/media/programme/programme.ts";
import { filesOf } from "#platform/media/programme/settingValues.ts";
import { type FoundParts, MediaChannel } from "#platform/media/protocol.ts";

/** The films that the program has made of the host's: smaller ones, and such as the engine can play. */
export class MadeFilms {
  readonly #folder: string;
  readonly #playable: PlayableFilms;
  readonly answers: Answers<"filmFigures" | "smallerFilm" | "reduceFilm">;

  constructor(
    session: Session,
    messages: Messages,
    dataFolder: string,
    log: (text: string) => void,
  ) {
    const folder = (this.#folder = join(dataFolder, "smaller-films"));
    this.#playable = new PlayableFilms({
      folder,
      isWanted: (film) => filmsOf(session.programme).includes(film),
      tell: (filmsInWork) => session.report({ filmsInWork }),
    });
    messages.handle(MediaChannel.PLAYABLE_FILM, (from, film, found) => {
      if (!session.isEngine(from)) throw new Error("no engine");
      return this.#playable.playable(String(film), found as FoundParts);
    });
    this.answers = {
      filmFigures: (film) => readFilm(film),
      smallerFilm: (film) => makeSmaller(film, folder),
      reduceFilm: (source) => reduceFilm(session, source, folder, log),
    };
  }

  /** The file that is played for a film. */
  playedFor(film: string): Promise<string> {
    return this.#playable.playedFor(film);
  }

  /** Keeps those that any of the programmes plays. */
  async removeOld(programmes: readonly Programme[]): Promise<void> {
    const films = programmes.flatMap(filmsOf);
    const played = await Promise.all(films.map((film) => this.playedFor(film)));
    await removeUnusedFilms(this.#folder, new Set(played));
  }

  close(): void {
    this.#playable.close();
  }
}

const filmsOf = ({ sources }: Programme) => Object.values(sources).flatMap(filesOf);
