import { readFileSync, rmSync } from "node:fs";
import { rename, writeFile } from "node:fs/promises";

import { MediaPlayState } from "#common/media.ts";
import { fieldsOf, isValueOf } from "#common/text.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import { applyReport, type SourceFacts } from "#platform/media/programme/running.ts";
import type { Kept } from "#platform/media/programme/savedScenes.ts";
import type { MediaPlace } from "#platform/media/protocol.ts";

/** Viewers need longer to see what he has done. */
const KEPT_EVERY = 100;

/**
 * How far films, music and slides have come, for who starts the program again after its death: viewers see them go
 * on there. After an end in order they begin anew.
 */
export class KeptPlaces {
  readonly #path: string;
  #timer: NodeJS.Timeout | undefined;
  #written = "";
  #isWriting = false;

  constructor(path: string) {
    this.#path = path;
  }

  /** What was kept of the scenes, with the places that go with them. */
  addTo({ programme, running }: Kept): Kept & { places: Readonly<Record<Uuid, MediaPlace>> } {
    const places: Record<Uuid, MediaPlace> = {};
    const sources: Record<Uuid, Partial<SourceFacts>> = {};
    for (const [uuid, kept] of Object.entries(this.#read())) {
      const { media, ...place } = fieldsOf(kept);
      const [pos, duration, index, total] = ["pos", "duration", "index", "total"].map((name) =>
        Number(place[name]),
      ) as [number, number, number, number];
      if (!programme.sources[uuid] || !isValueOf(MediaPlayState, media)) continue;
      places[uuid] = { pos, duration, index, total };
      sources[uuid] = { media };
    }
    return { programme, running: applyReport(running, { sources }), places };
  }

  #read(): Readonly<Record<Uuid, unknown>> {
    try {
      return fieldsOf(JSON.parse(readFileSync(this.#path, "utf8")));
    } catch {
      return {}; // the program has ended in order, or never run
    }
  }

  follow(session: Session, log: (text: string) => void): void {
    this.#timer = setInterval(() => {
      this.#keep(session).catch((error: unknown) => log(`places are not kept: ${String(error)}`));
    }, KEPT_EVERY);
  }

  async #keep({ places, running, programme }: Session): Promise<void> {
    const now = Object.entries(places).flatMap(([uuid, place]) =>
      programme.sources[uuid] ? [[uuid, { ...place, media: running.sources[uuid]?.media }]] : [],
    );
    const content = JSON.stringify(Object.fromEntries(now));
    if (this.#isWriting || content === this.#written) return;
    this.#isWriting = true;
    try {
      await writeFile(`${this.#path}.new`, content);
      await rename(`${this.#path}.new`, this.#path);
      this.#written = content;
    } finally {
      this.#isWriting = false;
    }
  }

  /** The program ends in order. */
  close(): void {
    clearInterval(this.#timer);
    rmSync(this.#path, { force: true });
  }
}
