import { join } from "node:path";

import {
  type DetectedException,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { StreamingState } from "#common/streamState.ts";
import { textOf } from "#common/text.ts";
import type { Desktop, Sender } from "#platform/desktop/main/contract.ts";
import { recordCamera } from "#platform/media/outputs/cameraClip.ts";
import { handleOf, listWindows } from "#platform/media/outputs/captureWindows.ts";
import { offerDesktopSound } from "#platform/media/outputs/desktopSound.ts";
import { Diagnosis } from "#platform/media/outputs/diagnosis/diagnosis.ts";
import {
  makeSmaller,
  readFilm,
  removeUnusedFilms,
} from "#platform/media/outputs/diagnosis/films.ts";
import { reduceFilm } from "#platform/media/outputs/diagnosis/reduceFilm.ts";
import { EngineLink } from "#platform/media/outputs/engineLink.ts";
import { EngineWatch } from "#platform/media/outputs/engineWatch.ts";
import { describeFailure } from "#platform/media/outputs/failure.ts";
import { listFonts } from "#platform/media/outputs/fonts.ts";
import { GiftPlayer } from "#platform/media/outputs/giftPlayer.ts";
import { handOver } from "#platform/media/outputs/handOver.ts";
import { HostNotices, liveSecond } from "#platform/media/outputs/hostNotices.ts";
import type { LineWish } from "#platform/media/outputs/lineRate.ts";
import { missingFiles } from "#platform/media/outputs/missingFiles.ts";
import { PacketFeed } from "#platform/media/outputs/packetFeed.ts";
import { PlayableFilms } from "#platform/media/outputs/playableFilms.ts";
import { Push } from "#platform/media/outputs/push.ts";
import type { PushReport } from "#platform/media/outputs/pushStates.ts";
import { Recorder } from "#platform/media/outputs/recorder.ts";
import { LinkMic } from "#platform/media/outputs/room/linkMic.ts";
import { RoomLine, type RoomLineOptions } from "#platform/media/outputs/room/roomLine.ts";
import { ScenesFile } from "#platform/media/outputs/scenesFile.ts";
import { grabScreen } from "#platform/media/outputs/screenGrab.ts";
import { separateSound } from "#platform/media/outputs/separateSound.ts";
import { Session } from "#platform/media/outputs/session.ts";
import { Speaker } from "#platform/media/outputs/speech.ts";
import { StatisticsReader } from "#platform/media/outputs/statistics.ts";
import { grabWindow } from "#platform/media/outputs/windowGrab.ts";
import { clockShift } from "#platform/media/programme/clockShift.ts";
import { PacketKind } from "#platform/media/programme/packet.ts";
import { emptyProgramme, type Programme } from "#platform/media/programme/programme.ts";
import { filesOf } from "#platform/media/programme/settingValues.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import {
  type EngineFigures,
  type EngineStart,
  type FoundParts,
  MediaChannel,
  type MediaEvent,
  type MediaOperations,
  type PictureRequest,
} from "#platform/media/protocol.ts";
import { graphicsAdapters, processorName } from "#platform/system/machine.ts";
import { listOtherPrograms } from "#platform/system/processes.ts";
import { markedName, processMark } from "#platform/system/processMark.ts";
import { stayAwake } from "#platform/system/stayAwake.ts";
import { openSystemSetting } from "#platform/system/systemSettings.ts";
import { openTaskManager } from "#platform/system/taskManager.ts";

export interface MediaOptions {
  readonly desktop: Desktop;
  /** Where the scenes are kept. */
  readonly dataFolder: string;
  readonly recordingsFolder: string;
  /** Of our page server: "http://localhost:PORT". */
  readonly origin: string;
  /** Where lives are pushed when a caller names no address. */
  readonly ingestAddress: string;
  /** To the service's rooms, where hosts call each other. */
  readonly rooms: RoomLineOptions;
  readonly log: (text: string) => void;
  /** The disk takes no more: the scenes are not kept, or a recording has ended by it. */
  readonly onDiskTrouble: (lost: "scenes" | "recording") => void;
  /** The kept scenes are damaged: the host begins with an empty one. */
  readonly onScenesLost: () => void;
}

export interface Media {
  /** Somebody may have signed in or out. */
  refreshLogin(): void;
  /** Ends pushes and recordings as they should end, and keeps the scenes. */
  close(): Promise<void>;
}

const ENGINE_PAGE = "/platform/media/engine/index.html";
/** A line that breaks between two that live is there again by then. */
const BACK_WITHIN = 10_000;
/** Changes are kept this long after they began, also when nobody asks for it. */
const SAVE_AFTER = 5000;

/**
 * The streaming engine as the main process runs it: the programme, the engine page, the outputs.
 * Call it once the first window is on its way; pages may use it at once.
 */
export async function startMedia(options: MediaOptions): Promise<Media> {
  const { desktop, dataFolder, origin, ingestAddress, log } = options;
  const { messages } = desktop;
  const mark = processMark(dataFolder);
  const file = new ScenesFile(join(dataFolder, "scenes"), log);
  const session = new Session(file.read() ?? emptyProgramme, messages, log);

  const feeds = [new PacketFeed(), new PacketFeed()] as const;
  const [programmeFeed, pureFeed] = feeds;
  const link = new EngineLink(origin);
  const push = new Push(programmeFeed, markedName("push", mark));
  const purePush = new Push(pureFeed, markedName("pure-push", mark));
  const recorder = new Recorder(
    programmeFeed,
    markedName("recording", mark),
    options.recordingsFolder,
  );
  let notices = new HostNotices();
  const statistics = new StatisticsReader(push, dataFolder, (network) => {
    if (network !== session.running.network) session.report({ network });
    if (push.isConnected)
      for (const event of notices.second(liveSecond(session, push.lineShare, statistics.latest)))
        session.tell(event);
  });

  const tellState = ({ state, failure }: PushReport) => {
    const extInfo = failure && { extInfo: describeFailure(failure) };
    log(`stream state ${state}${failure ? `: ${failure.text}` : ""}`);
    session.tell({ type: NativeCallbackType.STREAM_STATE, owner: "", info: { state, ...extInfo } });
  };
  push.on("lost", ({ text }) => log(`the push's connection has ended: ${text}`));
  push.on("told", (report) => {
    if (report.state === StreamingState.STREAMING_STARTING) notices = new HostNotices();
    session.report({ push: report.state, isPushing: push.isWanted });
    tellState(report);
  });
  purePush.on("told", (report) => {
    if (!purePush.isWanted) pureFeed.clear();
    const pure = pureStates[report.state];
    if (pure !== undefined) tellState({ ...report, state: pure });
  });
  recorder.on("told", (report) => {
    session.report({ recording: report.state });
    tellState(report);
    if (report.failure?.final) options.onDiskTrouble("recording");
  });

  const roomLine = new RoomLine(options.rooms);
  const linkMic = new LinkMic({
    line: roomLine,
    log,
    tell: (event) => session.tell(event),
    showEngine: (room) => session.toEngine(MediaChannel.ROOM, room),
    handOn: (user, words) => session.toEngine(MediaChannel.ROOM_WORDS, user, words),
  });
  messages.on(MediaChannel.ROOM_WORDS, (from, user, words) => {
    if (session.isEngine(from)) linkMic.say(String(user), words);
  });
  void roomLine.refresh();

  let saving: NodeJS.Timeout | undefined;
  const tellRefused = (error: unknown) => {
    log(`the scenes cannot be kept: ${String(error)}`);
    options.onDiskTrouble("scenes");
  };
  file.onRefused = (error) => {
    tellRefused(error);
    session.onChange();
  };
  const save = () => {
    clearTimeout(saving);
    saving = undefined;
    try {
      file.write(session.programme);
    } catch (error) {
      tellRefused(error);
      throw error;
    }
  };
  /** Scenes from before anybody signed in become the first account's. */
  const openScenesOf = (account: string, page: Sender) => {
    const isOnAir = push.isWanted || purePush.isWanted || recorder.isActive;
    if (account === file.account || isOnAir || !/^\d+$/.test(account)) return;
    const areOthers = file.account !== "";
    try {
      if (areOthers) save();
    } catch {
      return; // told already; what cannot be kept must not go
    }
    file.open(account);
    if (areOthers)
      session.apply([{ do: "openScenes", programme: file.read() ?? emptyProgramme }], page);
  };
  session.onChange = () => {
    saving ??= setTimeout(() => {
      saving = undefined;
      try {
        if (file.isSettling) session.onChange();
        else save();
      } catch {
        session.onChange(); // told already; the disk may have room later
      }
    }, SAVE_AFTER);
  };

  const limits: (number | undefined)[] = [];
  const keepTo = (stream: 0 | 1, wish: LineWish) => {
    limits[stream] = wish.bitrate;
    session.request({ ask: "limit", stream, ...wish }).catch(() => {}); // the next engine hears it first
  };
  push.on("rate", (wish) => keepTo(0, wish));
  purePush.on("rate", (wish) => keepTo(1, wish));
  let isTaken = false;
  let letSleep: (() => void) | undefined;
  const notePackets = () => {
    const isNow = push.isWanted || purePush.isWanted || recorder.isActive;
    if (isNow === isTaken) return;
    isTaken = isNow;
    letSleep?.();
    letSleep = isNow ? stayAwake("直播或录制中", markedName("awake", mark)) : undefined;
    if (isNow) for (const feed of feeds) feed.clear();
    watch.expectPackets(isNow);
    session.request({ ask: "encode", on: isNow }).catch(() => {}); // the next engine hears it first
  };
  for (const output of [push, purePush, recorder]) output.on("told", notePackets);

  let engines = 0;
  /** One has the programme and is not ready yet. */
  let isLoading = false;
  let wasKilled = false;
  let logsPictures = false;
  /** What its times lack to be ours. */
  let engineClock = 0;
  const watch = new EngineWatch({
    desktop,
    address: origin + ENGINE_PAGE,
    log,
    onSilence(isNews) {
      session.request({ ask: "mixAnew" }).catch(() => {}); // its successor mixes anew anyway
      if (isNews) session.tell(noSound());
    },
  });
  link.on("packet", (packet) => {
    watch.heard("packets");
    if (packet.kind === PacketKind.SOUND) watch.heardSound();
    const taken = { ...packet, time: packet.time + engineClock };
    // the sound is mixed once, for both streams
    feeds[packet.stream]?.take(taken);
    if (packet.kind === PacketKind.SOUND && purePush.isWanted) pureFeed.take(taken);
  });
  let closed: NodeJS.Timeout | undefined;
  link.on("opened", () => clearTimeout(closed));
  link.on("closed", () => {
    closed = setTimeout(engineLost, BACK_WITHIN);
  });
  const engineLost = () => {
    watch.gone();
    // else it was the one before: its successor must miss no change of the programme
    if (!isLoading) session.setEngine(undefined);
    session.report({ engine: 0 });
  };
  link.on("screen", ({ id, isWindow, ...wish }, response) => {
    const grab = { ...wish, name: markedName("screen", mark) };
    const { displays, primary } = desktop.screen;
    // a window that is not there is asked for again
    if (isWindow)
      handleOf(id)
        .then((window) => grabWindow(response, window, grab))
        .catch(() => response.writeHead(404).end());
    else grabScreen(response, displays.find((one) => String(one.id) === id) ?? primary, grab);
  });
  const socket = await link.open();
  messages.handle(MediaChannel.ENGINE_HELLO, (from, shift): EngineStart => {
    if (from.window) throw new Error("no engine");
    clearTimeout(closed);
    engineClock = Number(shift) - clockShift();
    session.setEngine(from);
    isLoading = true;
    const room = linkMic.engineRoom;
    const { snapshot, places } = session;
    return { ...snapshot, engine: ++engines, socket, isTaken, limits, places, room };
  });
  messages.on(MediaChannel.ENGINE_READY, (from) => {
    if (from.window) return;
    isLoading = false;
    void watch.ready();
    session.report({ engine: engines });
    if (wasKilled) session.notice(MediaChannel.ENGINE_REPLACED);
    wasKilled = false;
  });
  messages.on(MediaChannel.FIGURES, (from, figures) => {
    if (!session.isEngine(from)) return;
    watch.heard("figures");
    if (logsPictures) log(`pictures ${JSON.stringify(figures)}`);
    statistics.take(figures as EngineFigures);
  });

  messages.handle(MediaChannel.SCREEN_ADDRESS, () => socket.replace(/^ws/, "http"));

  const audioBitrate = () => streamFormat(session.programme.stream).audioBitrate;
  const pictureBitrate = () => streamFormat(session.programme.stream).bitrate;
  const diagnosis = new Diagnosis({
    session,
    push,
    ingestAddress,
    statistics: () => statistics.latest,
    playedFor: (film) => playableFilms.playedFor(film),
    log,
  });
  const smallerFilms = join(dataFolder, "smaller-films");
  const played = () => filmsOf(session.programme);
  const playableFilms = new PlayableFilms({
    folder: smallerFilms,
    isWanted: (film) => played().includes(film),
    tell: (filmsInWork) => session.report({ filmsInWork }),
  });
  messages.handle(MediaChannel.PLAYABLE_FILM, (from, film, found) => {
    if (!session.isEngine(from)) throw new Error("no engine");
    return playableFilms.playable(String(film), found as FoundParts);
  });
  const removeOldFilms = async () => {
    const kept = [session.programme, ...file.ofOthers()].flatMap(filmsOf);
    const used = await Promise.all(kept.map((film) => playableFilms.playedFor(film)));
    await removeUnusedFilms(smallerFilms, new Set(used));
  };
  removeOldFilms().catch((error: unknown) => log(`old films cannot be removed: ${String(error)}`));
  const speaker = new Speaker(session, log);
  const gifts = new GiftPlayer(session);

  const operations: Answers<Omit<MediaOperations, "join">> = {
    saveScenes: save,
    loadScenes: () => session.programme,

    startPush: ({ address = push.address ?? ingestAddress, delay = 0, stamps }) =>
      push.start({ address, delay, stamps, pictureBitrate, audioBitrate: audioBitrate() }),
    stopPush: () => push.stop(),
    startPure: ({ address = pureAddressOf(push.address ?? ingestAddress) }) =>
      purePush.start({ address, delay: 0, pictureBitrate, audioBitrate: audioBitrate() }),
    stopPure: () => purePush.stop(),

    recorder: () => recorder.info,
    setRecorder: (change) => recorder.set(change),
    startRecording: () => recorder.start(audioBitrate()),
    stopRecording: () => recorder.stop(),

    request: (request) => session.request(request),
    snapshot: async (request: PictureRequest) => {
      const picture = await session.request({ ask: "picture", ...request });
      return handOver(picture as Uint8Array, request.type === "image/png" ? "png" : "jpg");
    },

    recordCamera: (source) => recordCamera(session, source),

    statistics: () => statistics.latest,
    logPictures(on) {
      logsPictures = on;
    },
    adapters: async () => {
      const found = await graphicsAdapters();
      // where there is none, the processor draws
      const names = found.length > 0 ? found : [processorName()];
      return names.map((adapterName, adapterIndex) => ({
        adapterName,
        adapterType: 1,
        adapterIndex,
      }));
    },
    windows: () => listWindows(mark),
    async screens() {
      const displays = await desktop.screen.refresh();
      return displays.map(({ id, bounds }) => ({
        id: String(id),
        name: `${bounds.width}x${bounds.height} @ ${bounds.x},${bounds.y}`,
      }));
    },
    async processesByMemory(count) {
      const programs = await listOtherPrograms();
      return programs
        .toSorted((one, other) => other.memory - one.memory)
        .slice(0, count)
        .map(({ pid, command, memory, virtualMemory }) => {
          const exePath = command.split(" ")[0] ?? "";
          const name = exePath.split("/").at(-1) ?? "";
          return {
            pid,
            name,
            exePath,
            physicsMBs: megabytes(memory),
            virtualMBs: megabytes(virtualMemory),
          };
        });
    },
    openTaskManager,
    fonts: listFonts,
    missingFiles() {
      // who asks can be told
      if (file.isLost) options.onScenesLost();
      file.isLost = false;
      return missingFiles(session.programme);
    },

    playGift: (address, places) => gifts.play(address, places),
    placeGift: (places) => gifts.place(places),
    endGift: (id, isPlayed) => gifts.end(id, isPlayed),

    speak: (text, voice, isForHostAlone) => void speaker.speak(text, voice, isForHostAlone),
    stopSpeaking: () => speaker.stop(),
    separateSound,
    diagnose: (request) => void diagnosis.start(request),
    stopDiagnosis: () => diagnosis.stop(),
    examineLive: () => diagnosis.ofLive(),
    filmFigures: (film) => readFilm(film),
    smallerFilm: (film) => makeSmaller(film, smallerFilms),
    reduceFilm: (source) => reduceFilm(session, source, smallerFilms, log),
    openSystemSetting: (setting) => openSystemSetting(setting, options.recordingsFolder),
    async killEngine() {
      wasKilled = true;
      await watch.kill();
    },
    linkMic: (request) => linkMic.ask(request),
  };
  const carryOut = (from: Sender, name: unknown, args: unknown[]): unknown => {
    if (name === "join") {
      openScenesOf(textOf(args[0]), from);
      return session.join(from);
    }
    const operation = Object.hasOwn(operations, String(name))
      ? (operations[name as keyof typeof operations] as (...args: unknown[]) => unknown)
      : undefined;
    if (!operation) throw new Error(`there is no operation "${String(name)}"`);
    return operation(...args);
  };
  messages.handle(MediaChannel.OPERATION, (from, name, ...args) => carryOut(from, name, args));
  messages.on(MediaChannel.OPERATION, (from, name, ...args) => {
    Promise.resolve()
      .then(() => carryOut(from, name, args))
      .catch((error: unknown) => log(`${String(name)} fails: ${String(error)}`));
  });

  const desktopSound = offerDesktopSound();
  watch.open();

  return {
    refreshLogin: () => void roomLine.refresh(),
    async close() {
      linkMic.close();
      playableFilms.close();
      watch.close();
      statistics.close();
      try {
        save();
      } catch {
        // told already; a recording must still end as it should
      }
      await Promise.all([push, purePush, recorder].map(ended));
      watch.end();
      link.close();
      const endDesktopSound = await desktopSound;
      await endDesktopSound();
    },
  };
}

/** Viewers hear nothing, whatever the host's levels show. */
function noSound(): MediaEvent {
  const { AUDIO: type } = ExceptionDetectType;
  const exception = { type, timestamp: Date.now(), data: { tips_type: ExceptionTipType.NO_SOUND } };
  const info = { extInfo: JSON.stringify(exception satisfies DetectedException) };
  return { type: NativeCallbackType.EXCEPTION_DETECT, owner: "", info };
}

const filmsOf = ({ sources }: Programme) => Object.values(sources).flatMap(filesOf);
const megabytes = (kilobytes: number) => Math.round(kilobytes / 1024);

/** Main may need time for an answer that a page gets at once. */
type Answers<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...args: infer Args) => infer Result
    ? (...args: Args) => Result | Promise<Result>
    : never;
};

/** Beside the live's own stream; what an address carries for its server stays at its end. */
const pureAddressOf = (address: string) => address.replace(/(?=\?|$)/, "-pure");

const pureStates: Partial<Record<StreamingState, StreamingState>> = {
  [StreamingState.STREAMING_STARTED]: StreamingState.STREAMING_PURE_STARTED,
  [StreamingState.STREAMING_STOPPED]: StreamingState.STREAMING_PURE_STOPED,
  [StreamingState.STREAMING_STARTED_FAILED]: StreamingState.STREAMING_PURE_ERROR,
  [StreamingState.RTMP_URL_ERROR]: StreamingState.STREAMING_PURE_ERROR,
};

/** Stops it and waits until its process has written everything. */
async function ended(output: Push | Recorder): Promise<void> {
  if (!output.isActive) return;
  const done = new Promise<void>((resolve) => {
    output.on("told", () => {
      if (!output.isActive) resolve();
    });
  });
  output.stop();
  await done;
}
