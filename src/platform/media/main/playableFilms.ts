import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { extname } from "node:path";
import { promisify } from "node:util";

import { smallerPictures, smallerSound } from "#platform/media/main/diagnosis/films.ts";
import { placeOf, writeFilm } from "#platform/media/main/writeFilm.ts";
import type { FoundParts } from "#platform/media/protocol.ts";

const KIND = "playable";
const PATIENCE = 10_000;
const ASK =
  "-v error -show_entries stream=codec_type,codec_name,pix_fmt,color_space,color_transfer,color_primaries:stream_disposition=attached_pic:format=duration -of json";

/** What the engine's browser plays out of an MP4 file. */
const PICTURES: ReadonlySet<string | undefined> = new Set(["h264", "vp9", "av1"]);
const SOUNDS: ReadonlySet<string | undefined> = new Set(["aac", "mp3", "opus", "flac"]);
const FORMS: ReadonlySet<string | undefined> = new Set(["yuv420p", "yuvj420p"]);
const MP4: ReadonlySet<string> = new Set([".mp4", ".mov", ".m4a"]);

/** Telephones film brighter lights and stronger colours than a live can show. */
const TO_USUAL_LIGHT =
  "zscale=t=linear:npl=203,format=gbrpf32le,zscale=p=bt709,tonemap=mobius:desat=0,zscale=t=bt709:m=bt709:r=tv";
const hasWideLight = ({ color_space, color_transfer, color_primaries }: Stream): boolean =>
  color_space === "bt2020nc" &&
  color_primaries === "bt2020" &&
  (color_transfer === "arib-std-b67" || color_transfer === "smpte2084");

interface Stream {
  readonly codec_type?: string;
  readonly codec_name?: string;
  readonly pix_fmt?: string;
  readonly color_space?: string;
  readonly color_transfer?: string;
  readonly color_primaries?: string;
  readonly disposition?: { readonly attached_pic?: number };
}

export interface FilmParts {
  readonly picture: Stream | undefined;
  readonly sound: Stream | undefined;
  readonly seconds: number;
}

/**
 * How ffmpeg makes a film that plays of one that does not: what is good stays as it is, which takes
 * seconds. Nothing when the browser has found all that is there.
 */
function planFor(
  film: string,
  { picture, sound }: FilmParts,
  found: FoundParts,
): { readonly options: readonly string[]; readonly isQuick: boolean } | undefined {
  if ((!picture || found.picture) && (!sound || found.sound)) return undefined;
  // one that did not play as it is would not do so as a copy either
  const isRefused = MP4.has(extname(film).toLowerCase()) && !found.picture && !found.sound;
  const keepsPicture =
    found.picture ||
    (!isRefused && PICTURES.has(picture?.codec_name) && FORMS.has(picture?.pix_fmt));
  const keepsSound = found.sound || (!isRefused && SOUNDS.has(sound?.codec_name));
  const light = picture && hasWideLight(picture) ? [TO_USUAL_LIGHT] : [];
  return {
    options: [
      ...(picture ? ["-map", "0:V:0"] : []),
      ...(sound ? ["-map", "0:a:0"] : []),
      ...(keepsPicture ? ["-c:v", "copy"] : smallerPictures(...light)),
      ...(keepsSound ? ["-c:a", "copy"] : smallerSound),
    ],
    isQuick: keepsPicture,
  };
}

interface Surroundings {
  readonly folder: string;
  /** Whether a source still plays it. */
  isWanted(film: string): boolean;
  /** How much of each film that is being made is done, from 0 to 1. */
  tell(films: Readonly<Record<string, number>>): void;
}

/** Makes films that play of those that the engine's browser cannot play. The host's own stay as they are. */
export class PlayableFilms {
  readonly #surroundings: Surroundings;
  readonly #making = new Map<string, Promise<string>>();
  #shares: Readonly<Record<string, number>> = {};
  readonly #closed = new AbortController();
  /** Encoding takes all that a live leaves over: one film at a time. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings;
  }

  /** The path of what plays: the film's own when nothing more can be had of it. */
  playable(film: string, found: FoundParts): Promise<string> {
    const known = this.#making.get(film);
    if (known) return known;
    const making = this.#make(film, found).finally(() => {
      this.#making.delete(film);
      this.#tell(film, undefined);
    });
    this.#making.set(film, making);
    return making;
  }

  /** The file that is played for a film: its own, or the one made of it, which may still be in work. */
  async playedFor(film: string): Promise<string> {
    const made = await placeOf(film, this.#surroundings.folder, KIND).catch(() => film);
    return this.#making.has(film) || existsSync(made) ? made : film;
  }

  close(): void {
    this.#closed.abort();
  }

  async #make(film: string, found: FoundParts): Promise<string> {
    const parts = await partsOf(film).catch((error: unknown) => {
      if (found.picture || found.sound) return undefined; // what plays may go on
      throw error;
    });
    const plan = parts && planFor(film, parts, found);
    if (!plan) return film;
    const write = () => this.#write(film, plan.options, parts.seconds);
    if (plan.isQuick) return write();
    this.#tell(film, 0);
    const turn = this.#last.then(write);
    this.#last = turn.catch(() => {});
    return turn;
  }

  async #write(film: string, options: readonly string[], seconds: number): Promise<string> {
    const { folder, isWanted } = this.#surroundings;
    const given = new AbortController();
    const check = () => {
      if (!isWanted(film)) given.abort();
    };
    check();
    return writeFilm({
      film,
      folder,
      options,
      kind: KIND,
      signal: AbortSignal.any([given.signal, this.#closed.signal]),
      onProgress: (written) => {
        check();
        this.#tell(film, seconds > 0 ? Math.min(1, written / seconds) : 0);
      },
    });
  }

  #tell(film: string, share: number | undefined): void {
    const { [film]: before, ...others } = this.#shares;
    const rounded = share === undefined ? undefined : Math.floor(share * 100) / 100;
    if (before === rounded) return;
    this.#shares = rounded === undefined ? others : { ...others, [film]: rounded };
    this.#surroundings.tell(this.#shares);
  }
}

async function partsOf(film: string): Promise<FilmParts> {
  const ask = [...ASK.split(" "), `file:${film}`];
  const { stdout } = await promisify(execFile)("ffprobe", ask, { timeout: PATIENCE });
  const { streams = [], format } = JSON.parse(stdout) as {
    streams?: readonly Stream[];
    format?: { duration?: string };
  };
  return {
    // a piece of music may carry the picture of its record
    picture: streams.find(
      (one) => one.codec_type === "video" && one.disposition?.attached_pic !== 1,
    ),
    sound: streams.find((one) => one.codec_type === "audio"),
    seconds: Number(format?.duration ?? 0),
  };
}
