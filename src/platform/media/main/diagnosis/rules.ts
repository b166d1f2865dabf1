import { DiagnosisTipType as Tip } from "#common/diagnosis.ts";
import type { LineFigures } from "#platform/media/main/diagnosis/lineProbe.ts";
import { type FilmFigures, LARGEST_FILM } from "#platform/media/programme/films.ts";
import { DEAD_MICROPHONE, type HeardSource, type SeenSource } from "#platform/media/protocol.ts";
import type { ProgramLoad } from "#platform/system/load.ts";

/** What is wrong with what was measured. Each rule says nothing about what it has no figures for. */

/** The host's machine over some seconds. */
export interface MachineFigures {
  /** Per cent of all processors. */
  readonly load: number;
  /** The same for other programs alone, and which they are, the busiest first. */
  readonly others: number;
  readonly programs: readonly ProgramLoad[];
  /** Share of the programme's pictures that came too late. */
  readonly late: number;
  /** Bytes that programs can still have, and that the disk still takes. */
  readonly memory: number;
  readonly disk: number;
  /** It runs on its battery. */
  readonly isUnplugged: boolean;
}

const GIGABYTE = 1024 ** 3;

/** Per cent of all processors from which there is nothing left to speak of. */
const FULL = 95;
/** So much of it must be others' before the host is asked to close them. */
const MUCH = 25;

/** Other programs take what the live may need in the next moment. */
export const isTooBusy = ({ load, others }: MachineFigures): boolean =>
  load > FULL && others > MUCH;

/** Those that are worth a name, the three busiest. */
export const busyPrograms = ({ programs }: MachineFigures): readonly string[] =>
  programs
    .filter(({ load }) => load > 5)
    .slice(0, 3)
    .map(({ name }) => name);

/** It cannot keep up with the programme itself. Where nothing is left a few late pictures are enough. */
export const isTooWeak = (machine: MachineFigures): boolean =>
  !isTooBusy(machine) && machine.late > (machine.load > FULL ? 0.03 : 0.1);

export const isShortOfMemory = ({ memory }: MachineFigures, limit: number): boolean =>
  memory > 0 && memory < limit;
/** An evening's recording takes as much. */
export const isDiskFull = ({ disk }: MachineFigures): boolean => disk > 0 && disk < 2 * GIGABYTE;

export function troubleOfPicture({ look, fps }: SeenSource): Tip | undefined {
  if (!look || fps === 0) return Tip.CAPTURE_BLACK;
  if (look.brightness < 26 && look.contrast < 16) return Tip.CAPTURE_BLACK;
  if (look.white > 0.6) return Tip.CAPTURE_OVEREXPOSURE;
  // a bare wall has no edges, and is no blur
  return look.contrast > 40 && look.sharpness < 0.08 ? Tip.CAPTURE_BLUR : undefined;
}

const SMALLEST = 640 * 360;
export const isSmall = ({ width, height }: SeenSource): boolean =>
  width > 0 && width * height < SMALLEST;

/** On a machine that is too busy every camera is slow, and none is to blame. */
export const isSlow = ({ fps }: SeenSource, wanted: number, machine: MachineFigures): boolean =>
  fps > 0 && fps < 0.6 * wanted && machine.load < 90;

export function troublesOfFilm(film: FilmFigures): Tip[] {
  const { width, height, fps, bitrate, isOnline } = film;
  const isLarge =
    Math.max(width, height) > LARGEST_FILM.long || Math.min(width, height) > LARGEST_FILM.short;
  return [
    ...(isLarge ? [isOnline ? Tip.MEDIA_ONLINE_RESOLUTION : Tip.MEDIA_RESOLUTION] : []),
    ...(bitrate > LARGEST_FILM.bitrate
      ? [isOnline ? Tip.MEDIA_ONLINE_BITRATE : Tip.MEDIA_BITRATE]
      : []),
    ...(fps > LARGEST_FILM.fps ? [isOnline ? Tip.MEDIA_ONLINE_FPS : Tip.MEDIA_FPS] : []),
  ];
}

/** In points. Phones make larger ones than any viewer sees. */
const LARGEST_IMAGE = 20_000_000;
export const isLargeImage = (width: number, height: number): boolean =>
  width * height > LARGEST_IMAGE;

export const isDead = ({ loudest }: HeardSource): boolean => loudest < DEAD_MICROPHONE;
/** Viewers hear it behind the voice. */
export const isNoisy = ({ noise }: HeardSource): boolean => noise > -38;
export const isSpeaking = ({ loudest }: HeardSource): boolean => loudest > -45;

/** `bitrate`: what the live needs. */
export function troublesOfLine(line: LineFigures, bitrate: number): Tip[] {
  if (!line.isReached) return [Tip.NETWORK_UNAVAILABLE];
  const { delay = 0, loss = 0, speed = Infinity } = line;
  return [
    ...(loss > 0.05 ? [Tip.NETWORK_LOSS] : []),
    ...(delay > 300 ? [Tip.NETWORK_DELAY] : []),
    ...(speed < 1.1 * bitrate ? [Tip.NETWORK_LOWSPEED] : []),
  ];
}
