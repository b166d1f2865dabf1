import type { MediaPlayState } from "#common/media.ts";
import type { NetworkState } from "#common/stream.ts";
import type { StreamingState } from "#common/streamState.ts";
import { type Call, newerParts, noCall } from "#platform/media/programme/call.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";

/**
 * What is happening, beside what the host has put together. The engine and main report it; every
 * page has a copy, so that it can be read at once.
 */
export interface Running {
  /** Counts the engines; 0 while none runs. Pages connect their pictures anew when it changes. */
  readonly engine: number;
  readonly engineState: EngineState;
  readonly sources: Readonly<Record<Uuid, SourceFacts>>;
  readonly devices: Devices;
  readonly network: NetworkState;
  readonly word: HostWord;
  readonly call: Call;
  /** How the host's stream stands. A connection that is lost and comes back changes nothing about that. */
  readonly push: StreamingState;
  /** A push that was asked for and not stopped, whatever its connection does. */
  readonly isPushing: boolean;
  /** When viewers get the first picture of a delayed push, in milliseconds since 1970; 0: it is not delayed. */
  readonly delayedUntil: number;
  /** Viewers see no new pictures, though he is on the air. */
  readonly isStill: boolean;
  readonly recording: StreamingState;
  /** By the paths of films that are being made playable: how much is done, from 0 to 1. */
  readonly filmsInWork: Readonly<Record<string, number>>;
  /** The effect that plays over the pages of windows; null once it has ended. */
  readonly gift?: Gift | null;
}

/** Two of them say that one engine after the other is lost: since the program began, or by now. */
export type EngineState = "awaited" | "works" | "never worked" | "works no more";

/**
 * Whether the host wants to be on the air. Main keeps it, which outlives every page; what begins by itself names
 * the number on which it rests.
 */
export interface HostWord {
  /** Each word has the next one. */
  readonly number: number;
  /** In which live viewers are to see him; absent: in none. */
  readonly live?: string | undefined;
  /** He has said that it is to end. Viewers see him until the service has ended it. */
  readonly isEnding?: boolean | undefined;
  /** In this live he left while his line was down: the receiver may hold his last connection for alive. */
  readonly lostIn?: string | undefined;
}

/** Whether others may see him by what rests on that word: who ends his live begins no call any more. */
export const mayMeet = ({ number, live, isEnding }: HostWord, word: number): boolean =>
  number === word && live !== undefined && !isEnding;

export interface Gift {
  readonly id: number;
  readonly address: string;
  readonly places: readonly GiftPlace[];
}

/** A rectangle of a window's page, in its pixels. */
export interface GiftPlace {
  readonly window: number;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface SourceFacts {
  /** Of its picture; 0 until the first one. */
  readonly width: number;
  readonly height: number;
  /** It can be heard, so the mixer shows it. */
  readonly hasSound: boolean;
  /** Pictures a second: what the device can give, what comes. */
  readonly maxFps: number;
  readonly activeFps: number;
  readonly media: MediaPlayState;
  /** A film that is over and has taken its picture away. */
  readonly isCleared: boolean;
  /** A window that is not open, or not known among several; a screen or microphone that is not there. */
  readonly isLost: boolean;
  /** A microphone that is there and gives nothing, not even the sound of a quiet room. */
  readonly isSilent: boolean;
  /** Why a window or screen is lost. */
  readonly loss?: Loss;
}

/** It is closed; the host has refused or stopped to share it; his desktop cannot. */
export type Loss = "closed" | "refused" | "impossible";

/** What the engine can open; main knows the windows and screens. */
export interface Devices {
  readonly cameras: readonly Device[];
  readonly microphones: readonly Device[];
}

export interface Device {
  readonly id: string;
  readonly name: string;
}

export const nothingRunning: Running = {
  engine: 0,
  engineState: "awaited",
  sources: {},
  devices: { cameras: [], microphones: [] },
  network: 0,
  word: { number: 0 },
  call: noCall,
  push: 4,
  isPushing: false,
  delayedUntil: 0,
  isStill: false,
  recording: 24,
  filmsInWork: {},
};

export const noFacts: SourceFacts = {
  width: 0,
  height: 0,
  hasSound: false,
  maxFps: 0,
  activeFps: 0,
  media: 0,
  isCleared: false,
  isLost: false,
  isSilent: false,
};

/** A change of what is happening: given members replace the old, sources one by one. */
export type Report = Partial<Omit<Running, "sources">> & {
  readonly sources?: Readonly<Record<Uuid, Partial<SourceFacts>>>;
};

export function applyReport(running: Running, { sources, call, ...rest }: Report): Running {
  const told = { ...running, ...rest, ...(call && { call: newerParts(running.call, call) }) };
  if (!sources) return told;
  const after = { ...running.sources };
  for (const [uuid, facts] of Object.entries(sources))
    after[uuid] = { ...noFacts, ...after[uuid], ...facts };
  return { ...told, sources: after };
}
