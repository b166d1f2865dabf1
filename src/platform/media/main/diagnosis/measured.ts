import { setTimeout as sleep } from "node:timers/promises";

import { once } from "lodash-es";

import { SourceType } from "#common/sources.ts";
import { isOnBattery } from "#platform/media/main/diagnosis/battery.ts";
import { type LineFigures, probeLine } from "#platform/media/main/diagnosis/lineProbe.ts";
import type { MachineFigures } from "#platform/media/main/diagnosis/rules.ts";
import type { Push } from "#platform/media/main/push.ts";
import type { Session } from "#platform/media/main/session.ts";
import { outputScene, type Source, type Uuid } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { HeardSource, SeenSource, Statistics } from "#platform/media/protocol.ts";
import { loadReader, watchOtherPrograms } from "#platform/system/load.ts";

export interface Examined {
  readonly session: Session;
  readonly push: Push;
  /** Where lives are pushed when none is. */
  readonly ingestAddress: string;
  readonly statistics: () => Statistics;
  /** The file that is played in a film's place. */
  readonly playedFor: (film: string) => Promise<string>;
  readonly log: (text: string) => void;
}

/** Pictures, sounds and load are watched for so many milliseconds. */
const TIME = 3000;
/** So long a picture may take until it is there; one whose file is gone never comes. */
const LOADING = 6000;
const LOOK_EVERY = 100;
/** Milliseconds after which a connection over which nothing goes is none. */
const STANDSTILL = 2000;
/** A busy engine answers late. */
const PATIENCE = 20_000;

/** Each figure is measured once a run, when the first check needs it. */
export class Measured {
  readonly examined: Examined;
  readonly #camera: Uuid | undefined;

  constructor(examined: Examined, camera: Uuid | undefined) {
    this.examined = examined;
    this.#camera = camera;
  }

  /** Viewers still see or hear it: what has gone while it was watched is neither black nor silent. */
  isThere(uuid: Uuid): boolean {
    const types = Object.values(SourceType);
    return [...this.microphones, ...this.shown(...types)].some((source) => source.uuid === uuid);
  }

  /** What viewers see of that kind, hidden ones left out. */
  shown(...types: readonly SourceType[]): Source[] {
    const { programme } = this.examined.session;
    const scene = outputScene(programme);
    const uuids = (scene?.items ?? []).flatMap(({ visible, source, members }) =>
      visible
        ? [source, ...(members ?? []).flatMap((each) => (each.visible ? each.source : []))]
        : [],
    );
    return [...new Set(uuids)].flatMap((uuid) => {
      const source = programme.sources[uuid];
      return source && types.includes(source.type) ? [source] : [];
    });
  }

  /** Waits for pictures that were added a moment ago: they have no size yet. */
  readonly sized = once(async () => {
    const { session } = this.examined;
    const isLoading = ({ uuid }: Source) => !session.running.sources[uuid]?.width;
    for (let waited = 0; waited < LOADING; waited += LOOK_EVERY) {
      if (!this.shown(SourceType.IMAGE).some(isLoading)) return;
      await sleep(LOOK_EVERY);
    }
  });

  get cameras(): Source[] {
    const all = this.shown(SourceType.CAMERA);
    return this.#camera ? all.filter(({ uuid }) => uuid === this.#camera) : all;
  }

  /** Those that viewers can hear: the default one, and those of the scene. */
  get microphones(): Source[] {
    const defaults = Object.values(this.examined.session.programme.sources).filter(
      ({ type, isDefaultDevice }) => isDefaultDevice && type === SourceType.AUDIO_INPUT,
    );
    return [...new Set([...defaults, ...this.shown(SourceType.AUDIO_INPUT)])].filter(
      ({ sound }) => sound.device !== "none",
    );
  }

  readonly seen = once(async (): Promise<[Source, SeenSource][]> => {
    const { cameras } = this;
    if (cameras.length === 0) return [];
    const sources = cameras.map(({ uuid }) => uuid);
    const ask = { ask: "look", sources, time: TIME } as const;
    const seen = (await this.examined.session.request(ask, PATIENCE)) as Record<Uuid, SeenSource>;
    return cameras.flatMap((camera) => {
      const one = seen[camera.uuid];
      return one && this.isThere(camera.uuid) ? [[camera, one]] : [];
    });
  });

  readonly heard = once(
    async () =>
      (await this.examined.session.request({ ask: "listen", time: TIME }, PATIENCE)) as Record<
        Uuid,
        HeardSource
      >,
  );

  readonly machine = once(async (): Promise<MachineFigures> => {
    const { statistics } = this.examined;
    const readLoad = loadReader();
    const readOthers = watchOtherPrograms();
    const begin = statistics();
    readLoad();
    await sleep(TIME);
    const end = statistics();
    const { system, own } = readLoad();
    const late = end.renderDropedFrames - begin.renderDropedFrames;
    const composed = end.rendertotalFrames - begin.rendertotalFrames;
    return {
      load: system,
      others: Math.max(0, system - own),
      programs: readOthers(),
      late: late > 0 ? late / (late + Math.max(0, composed)) : 0,
      memory: end.memoryAvailable,
      disk: end.diskAvailable,
      isUnplugged: await isOnBattery(),
    };
  });

  /** A push whose pictures leave knows its own line best. */
  readonly line = once(async (): Promise<LineFigures> => {
    const { push, ingestAddress, statistics } = this.examined;
    const isFlowing = performance.now() - push.figures.sentAt < STANDSTILL;
    if (!push.isConnected || !isFlowing) return probeLine(push.lastAddress ?? ingestAddress);
    return {
      isReached: true,
      delay: statistics().netRtt,
      speed: push.lineShare < 0.7 ? push.lineShare * this.needed : undefined,
    };
  });

  /** Bits a second of the live. */
  get needed(): number {
    const { bitrate, audioBitrate } = streamFormat(this.examined.session.programme.stream);
    return bitrate + audioBitrate;
  }
}
