// The engine's page: it has no window. This thread holds what needs a document (cameras, players, the
// sound desk, the line to main); pictures are made in the worker, which nothing here can hold up.
import { isEqual } from "lodash-es";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { RtcErrorCode } from "#common/stream.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openBroker } from "#platform/media/broker/askEngine.ts";
import { recordClip } from "#platform/media/engine/devices/clip.ts";
import { Devices } from "#platform/media/engine/devices/devices.ts";
import { namedDevices } from "#platform/media/engine/devices/namedDevices.ts";
import { standInCameras } from "#platform/media/engine/devices/people/people.ts";
import { startFinder } from "#platform/media/engine/filters/person/finder/startFinder.ts";
import {
  answerScreenRequest,
  type ScreenTools,
} from "#platform/media/engine/filters/screenRequests.ts";
import { leftOff } from "#platform/media/engine/leftOff.ts";
import type { FromWorker, ToWorker } from "#platform/media/engine/messages.ts";
import type { Words } from "#platform/media/engine/room/guestConnection.ts";
import { Hosts } from "#platform/media/engine/room/hosts.ts";
import { listenTo } from "#platform/media/engine/sound/listenTo.ts";
import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { Playout } from "#platform/media/engine/sound/playout.ts";
import { VoiceMeter } from "#platform/media/engine/sound/voiceLevels.ts";
import { clockShift } from "#platform/media/programme/clockShift.ts";
import {
  type Change,
  confirmedIn,
  type Copy,
  copyOf,
  type Numbered,
  shownBy,
} from "#platform/media/programme/copy.ts";
import {
  DEFAULT_MICROPHONE,
  type Programme,
  type Settings,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import type { Device, Report } from "#platform/media/programme/running.ts";
import { withCleared } from "#platform/media/programme/savedScenes.ts";
import {
  type EngineRequest,
  type EngineRoom,
  type EngineStart,
  MediaChannel,
  type MediaEvent,
} from "#platform/media/protocol.ts";

const worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
const mixer = new Mixer();
const playout = new Playout(mixer);
const voice = new VoiceMeter();

const toWorker = (message: ToWorker, transfer: Transferable[] = []) => {
  worker.postMessage(message, transfer);
};
const report = (facts: Report) => shell.post(MediaChannel.REPORT, facts);
const tell = (event: MediaEvent) => shell.post(MediaChannel.EVENT, event);

const devices = new Devices({
  mixer,
  openFeed: (id, frames, colours = {}) => {
    toWorker({ tell: "feed", id, frames, colours }, [frames]);
  },
  closeFeed: (id) => toWorker({ tell: "feedEnded", id }),
  feedOf: (feedOf) => toWorker({ tell: "feedOf", feedOf }),
  playable: async (film, found) =>
    String(await shell.call(MediaChannel.PLAYABLE_FILM, film, found)),
  event: (owner, type, info) => tell({ type, owner, info }),
  facts: (source, facts) => report({ sources: { [source]: facts } }),
});

const tellClient = (type: NativeCallbackType, info: unknown) => tell({ type, owner: "", info });
const hosts = new Hosts({
  mixer,
  say: (user, words) => shell.post(MediaChannel.ROOM_WORDS, user, words),
  sendPicture: (to) => toWorker({ tell: "ownPicture", to }, to ? [to] : []),
  openFeed: (id, frames) => toWorker({ tell: "feed", id, frames, colours: {} }, [frames]),
  closeFeed: (id) => toWorker({ tell: "feedEnded", id }),
  showGuests: (feeds) => toWorker({ tell: "guests", feeds }),
  event: (event) => tellClient(NativeCallbackType.LINKMIC_ROOM_EVENT, event),
  error: (errorCode, userId) =>
    tellClient(NativeCallbackType.LINKMIC_ERROR, { errorCode, errorMsg: "", userId }),
});
mixer.onSpeakerTrouble = (when) => {
  const errorCode =
    when === "start"
      ? RtcErrorCode.ERROR_AUDIO_DEVICE_STARTUP_PLAYOUT_DEVICE
      : RtcErrorCode.ERROR_AUDIO_DEVICE_RUNNING_PLAYOUT_DEVICE;
  tellClient(NativeCallbackType.LINKMIC_ERROR, { errorCode, errorMsg: "" });
};
const enterRoom = (room: EngineRoom | undefined) => {
  devices.setCall(room !== undefined && room.guests.length > 0);
  hosts.update(room);
};

const LEVELS_EVERY = 50;
/** Who hears the mix, or sees how loud it is. */
const listeners = new Map<"viewers" | "meters", () => void>();
let measuring: ReturnType<typeof setInterval> | undefined;
function keepMixFor(listener: "viewers" | "meters", on: boolean): void {
  if (on === listeners.has(listener)) return;
  listeners.get(listener)?.();
  if (on) listeners.set(listener, mixer.run());
  else listeners.delete(listener);
  clearInterval(measuring);
  if (listeners.size > 0) measuring = setInterval(measure, LEVELS_EVERY);
}
function measure(): void {
  const levels = mixer.levels();
  const ground = mixer.strips.get(DEFAULT_MICROPHONE)?.ground() ?? 0;
  voice.take(levels[DEFAULT_MICROPHONE]?.[0] ?? 0, ground);
  toWorker({ tell: "levels", levels });
}

/** As main has confirmed it: this thread changes nothing at once. */
let copy: Copy | undefined;
/** Changes that arrive while the programme itself is not there, and requests, which need it too. */
const early: Change[] = [];
type Asked = [number: number, request: EngineRequest];
const earlyRequests: Asked[] = [];

function carryOut(change: Change): void {
  if (!copy) {
    early.push(change);
    return;
  }
  if (change.number <= copy.number) return;
  const { commands } = change;
  const before = shownBy(copy);
  const confirmed = confirmedIn(copy, change);
  if (!confirmed) {
    void fetchWhole(before);
    return;
  }
  copy = confirmed;
  const programme = shownBy(copy);
  const set = new Set<Uuid>();
  let left: ReturnType<typeof leftOff> | undefined;
  for (const command of commands) {
    if (command.do === "setSource" && command.change.settings) set.add(command.source);
    if (command.do === "openScenes")
      left = leftOff({ running: withCleared(command.cleared), places: {} });
  }
  toWorker({ tell: "change", change });
  mixer.silenceForGuests(programme.cover?.isSilent === true);
  devices.update(programme, set, left);
  for (const command of commands)
    answerScreenRequest(command, before, screenTools).catch((error: unknown) => {
      console.warn("[engine] green screen", error);
    });
}

/** A change has never come: the whole programme takes its place, and what comes meanwhile waits. */
async function fetchWhole(before: Programme): Promise<void> {
  console.warn("[engine] a change was missed");
  copy = undefined;
  const whole = (await shell.call(MediaChannel.WHOLE)) as Numbered;
  const { sources, cover } = whole.programme;
  const set = new Set(
    Object.keys(sources).filter(
      (uuid) => !isEqual(sources[uuid]?.settings, before.sources[uuid]?.settings),
    ),
  );
  toWorker({ tell: "whole", whole, set });
  copy = copyOf(whole, "");
  mixer.silenceForGuests(cover?.isSilent === true);
  devices.update(whole.programme, set);
  catchUp();
}

function catchUp(): void {
  early.splice(0).forEach(carryOut);
  for (const asked of earlyRequests.splice(0)) void answer(...asked);
}

/** Who waits for what hangs behind a source's person. */
const screens = new Map<Uuid, (settings: Settings) => void>();
const screenTools: ScreenTools = {
  findScreen: (source) =>
    new Promise((resolve) => {
      screens.set(source, resolve);
      toWorker({ tell: "findScreen", source });
    }),
  change: (command) => shell.post(MediaChannel.COMMANDS, [command]),
  tell,
};

async function answer(number: number, request: EngineRequest): Promise<void> {
  try {
    if (request.ask === "picture") toWorker({ tell: "picture", number, request });
    else if (request.ask === "look") toWorker({ tell: "look", number, ...request });
    else
      shell.post(
        MediaChannel.ANSWER,
        number,
        (await answers[request.ask](request as never)) ?? null,
      );
  } catch (error) {
    shell.post(MediaChannel.ANSWER, number, null, String(error));
  }
}

type Request<Ask extends EngineRequest["ask"]> = Extract<EngineRequest, { ask: Ask }>;

const answers: {
  [Ask in Exclude<EngineRequest["ask"], "picture" | "look">]: (request: Request<Ask>) => unknown;
} = {
  media({ source, action, time }) {
    devices.get(source)?.control?.(action, time);
    toWorker({ tell: "media", source, action, ...(time !== undefined && { time }) });
  },
  refreshDevice: ({ source }) => devices.get(source)?.refresh?.(),
  button: ({ source }) => devices.get(source)?.refresh?.(),
  clip({ source }) {
    const { track } = devices.get(source) ?? {};
    if (!track) throw new Error("there is no camera to record");
    return recordClip(track);
  },
  encode({ on }) {
    keepMixFor("viewers", on);
    toWorker({ tell: "encode", on });
  },
  async microphones({ gone }) {
    devices.gone(gone);
    await tellDevices();
  },
  mixAnew: () => mixer.beginAnew(),
  limit: ({ stream, key, ...limit }) => toWorker({ tell: "limit", stream, key, ...limit }),
  play: ({ sound, volume, isForHostAlone }) => playout.play(sound, volume, isForHostAlone),
  stopPlaying: () => playout.stop(),
  listen: ({ time }) => listenTo(mixer, time),
};

/** The system's own choice is offered beside the devices, not as one of them. */
const isReal = ({ id }: Device) => id !== "default";

async function listDevices() {
  const [cameras, microphones] = await Promise.all([
    namedDevices("videoinput"),
    namedDevices("audioinput"),
  ]);
  return {
    cameras: [...cameras, ...standInCameras],
    microphones: microphones.filter(isReal),
  };
}

/** Pages list them before one is opened. The browser itself sees only now what has come or gone, and tells it. */
async function tellDevices(): Promise<void> {
  report({ devices: await listDevices() });
}
navigator.mediaDevices.addEventListener("devicechange", () => void tellDevices());

const finders = new Map<string, Worker>();

worker.addEventListener("message", ({ data, ports: [port] }: MessageEvent<FromWorker>) => {
  if (data.tell === "ready") shell.post(MediaChannel.ENGINE_READY);
  else if (data.tell === "event") tell(data.event);
  else if (data.tell === "report") report(data.report);
  else if (data.tell === "change") shell.post(MediaChannel.COMMANDS, [data.command], data.writer);
  else if (data.tell === "feedSeen") hosts.seen(data.id, data.width, data.height);
  else if (data.tell === "metered") keepMixFor("meters", data.on);
  else if (data.tell === "screen") screens.get(data.source)?.(data.settings);
  else if (data.tell === "finder") {
    finders.get(data.name)?.terminate();
    finders.delete(data.name);
    if (data.on && port) finders.set(data.name, startFinder(port));
  } else if (data.tell === "figures")
    shell.post(MediaChannel.FIGURES, { ...data.figures, ...voice.levels });
  else shell.post(MediaChannel.ANSWER, data.number, data.answer ?? null, data.error);
});

shell.on(MediaChannel.CHANGE, (change) => carryOut(change as Change));
shell.on(MediaChannel.REQUEST, (...asked) => {
  const [number, request] = asked as Asked;
  if (copy) void answer(number, request);
  else earlyRequests.push([number, request]);
});

shell.on(MediaChannel.ROOM_WORDS, (user, words) => hosts.hear(user as string, words as Words));

const start = (await shell.call(MediaChannel.ENGINE_HELLO, clockShift())) as EngineStart;
const broker = openBroker();
const { programme, number, socket, isTaken, limits } = start;
const left = leftOff(start);
toWorker({ tell: "start", programme, number, left, socket, isTaken, limits }, [broker]);
mixer.onSound = (sound) => toWorker({ tell: "sound", sound }, [sound]);
keepMixFor("viewers", isTaken);
copy = copyOf(start, "");
mixer.silenceForGuests(programme.cover?.isSilent === true);
devices.update(programme, new Set(), left);
catchUp();
shell.on(MediaChannel.ROOM, (room) => enterRoom(room as EngineRoom | undefined));
if (start.room) enterRoom(start.room);
void tellDevices();
