import { join } from "node:path";

import type { StreamingState } from "#common/streamState.ts";
import { textOf } from "#common/text.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import { recordCamera } from "#platform/media/main/cameraClip.ts";
import { CapturedScreens } from "#platform/media/main/capturedScreens.ts";
import { sendDesktopSound } from "#platform/media/main/desktopSound.ts";
import { Diagnosis } from "#platform/media/main/diagnosis/diagnosis.ts";
import { watchEndings } from "#platform/media/main/endings.ts";
import { EngineKeeper } from "#platform/media/main/engineKeeper.ts";
import { GiftPlayer } from "#platform/media/main/giftPlayer.ts";
import { handOver } from "#platform/media/main/handOver.ts";
import { KeptPlaces } from "#platform/media/main/keptPlaces.ts";
import { KeptScenes } from "#platform/media/main/keptScenes.ts";
import { watchHealth } from "#platform/media/main/liveHealth.ts";
import { machineAnswers } from "#platform/media/main/machineAnswers.ts";
import { MadeFilms } from "#platform/media/main/madeFilms.ts";
import { watchMicrophones } from "#platform/media/main/microphones.ts";
import { answerPages } from "#platform/media/main/operations.ts";
import { Outgoing } from "#platform/media/main/outgoing.ts";
import { openRoom } from "#platform/media/main/room/openRoom.ts";
import { RoomLine, type RoomLineOptions } from "#platform/media/main/room/roomLine.ts";
import { ScenesFile } from "#platform/media/main/scenesFile.ts";
import { Session } from "#platform/media/main/session.ts";
import { SoundServer } from "#platform/media/main/soundServer.ts";
import { Speaker } from "#platform/media/main/speech.ts";
import { nothingKept } from "#platform/media/programme/savedScenes.ts";
import type { PictureRequest } from "#platform/media/protocol.ts";

export interface MediaOptions {
  readonly desktop: Desktop;
  /** Where the scenes are kept. */
  readonly dataFolder: string;
  /** Of the program's processes. */
  readonly mark: string;
  readonly recordingsFolder: string;
  /** Of our page server: "http://localhost:PORT". */
  readonly origin: string;
  /** Where lives are pushed when a caller names no address. */
  readonly ingestAddress: string;
  /** To the service's rooms, where hosts call each other. */
  readonly rooms: RoomLineOptions;
  readonly log: (text: string) => void;
  /** How the host's stream stands has changed. */
  readonly onPush: (state: StreamingState) => void;
  /** The disk takes no more: the scenes are not kept, or a recording has ended by it. */
  readonly onDiskTrouble: (lost: "scenes" | "recording") => void;
  /** Chromium had to be started anew. `standstill`: milliseconds for which viewers saw nothing new, if there are any. */
  readonly onRestart: (standstill: number | undefined) => void;
  /** The kept scenes are damaged: the host begins with an empty one. */
  readonly onScenesLost: () => void;
}

export interface Media {
  /** Somebody may have signed in or out. */
  refreshLogin(): void;
  /** Ends pushes and recordings as they should end, and keeps the scenes. */
  close(): Promise<void>;
}

/**
 * The streaming engine as the main process runs it: the programme, the engine page, the outputs.
 * Call it once the first window is on its way; pages may use it at once.
 */
export async function startMedia(options: MediaOptions): Promise<Media> {
  const { desktop, dataFolder, mark, recordingsFolder, ingestAddress, log } = options;
  const { messages } = desktop;
  const file = new ScenesFile(join(dataFolder, "scenes"), log);
  const keptPlaces = new KeptPlaces(join(dataFolder, "places.json"));
  const session = new Session(keptPlaces.addTo(file.read() ?? nothingKept), messages, log);
  keptPlaces.follow(session, log);
  const scenes = new KeptScenes({
    session,
    file,
    log,
    onRefused: () => options.onDiskTrouble("scenes"),
    onLost: options.onScenesLost,
  });
  watchEndings(session, desktop);
  const outgoing = new Outgoing({
    session,
    mark,
    recordingsFolder,
    ingestAddress,
    log,
    onDiskFull: () => options.onDiskTrouble("recording"),
    onPush: options.onPush,
    onLeave: () => linkMic.leaveAir(),
  });
  const { push, onAir } = outgoing;
  const statistics = watchHealth(session, push, dataFolder);
  const roomLine = new RoomLine(options.rooms);
  const linkMic = openRoom({
    line: roomLine,
    session,
    messages,
    word: () => onAir.word,
    log,
  });
  void roomLine.refresh();

  const screens = new CapturedScreens(desktop, mark, join(dataFolder, "sharedScreens.json"), log);
  const soundServer = new SoundServer(() => {
    desktop.restartSound();
    session.request({ ask: "mixAnew" }).catch(() => {}); // the next engine begins anew anyway
  });
  watchMicrophones(soundServer, session);
  const engine = new EngineKeeper({
    desktop,
    session,
    origin: options.origin,
    log,
    startWith: () => ({
      isTaken: outgoing.isTaken,
      limits: outgoing.limits,
      room: linkMic.engineRoom,
    }),
    sendScreen: (wish, response) => screens.send(wish, response),
    sendSound: (listener) => sendDesktopSound(soundServer, listener),
  });
  engine.on("packet", (packet) => outgoing.take(packet));
  engine.on("figures", (figures) => statistics.take(figures));
  outgoing.on("taken", (on) => engine.sendPackets(on));
  outgoing.on("rate", (stream, wish) => {
    session.request({ ask: "limit", stream, ...wish }).catch(() => {}); // the next engine hears it first
  });

  const films = new MadeFilms(session, messages, dataFolder, log);
  films.removeOld(scenes.programmes).catch((error: unknown) => {
    log(`old films cannot be removed: ${String(error)}`);
  });
  const diagnosis = new Diagnosis({
    session,
    push,
    ingestAddress,
    statistics: () => statistics.latest,
    playedFor: (film) => films.playedFor(film),
    log,
  });
  const speaker = new Speaker(session, log);
  const gifts = new GiftPlayer(session);

  answerPages(messages, log, {
    join(from, account) {
      if (!outgoing.isTaken) scenes.openOf(textOf(account));
      return session.join(from);
    },
    ...scenes.answers,
    ...outgoing.answers,
    ...onAir.answers,
    ...engine.answers,
    ...screens.answers,
    ...films.answers,
    ...machineAnswers(recordingsFolder),
    diagnose: (request) => void diagnosis.start(request),
    stopDiagnosis: () => diagnosis.stop(),
    examineLive: () => diagnosis.ofLive(),
    playGift: (address, places) => gifts.play(address, places),
    placeGift: (places) => gifts.place(places),
    endGift: (id, isPlayed) => gifts.end(id, isPlayed),
    speak: (text, voice, isForHostAlone) => void speaker.speak(text, voice, isForHostAlone),
    stopSpeaking: () => speaker.stop(),
    async snapshot(request: PictureRequest) {
      const picture = await session.request({ ask: "picture", ...request });
      return handOver(picture as Uint8Array, request.type === "image/png" ? "png" : "jpg");
    },
    recordCamera: (source) => recordCamera(session, source),
    statistics: () => statistics.latest,
    noteCall: (notes) => session.report({ call: { ...session.running.call, notes } }),
    linkMic: (request) => linkMic.ask(request),
  });
  desktop.on("restarted", async () => {
    if (!push.isWanted) {
      options.onRestart(undefined);
      return;
    }
    const { since, milliseconds } = await engine.standstill();
    // the line may be cut, too; viewers of a delayed live will miss what was not made
    options.onRestart(Math.max(milliseconds, await push.pauseSince(since)));
  });
  await engine.open();

  return {
    refreshLogin: () => void roomLine.refresh(),
    async close() {
      linkMic.close();
      films.close();
      engine.release();
      statistics.close();
      try {
        scenes.save();
      } catch {
        // told already; a recording must still end as it should
      }
      await outgoing.close();
      engine.close();
      keptPlaces.close();
      soundServer.close();
    },
  };
}
