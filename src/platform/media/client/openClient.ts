/*
 * Puts a mirror over the given line and returns one object made of makers for native objects,
 * reads of the mirrored state, and several groups of operations. All of them are handed the same
 * connection, so they work on one mirror and one set of callbacks. Events reach those callbacks by
 * two ways: straight from the mirror, or worked out by comparing the state after a change with the
 * state before it. Functions that need a joined mirror join it themselves at their first use.
 */
import { LiveStartState } from "#common/live.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceType } from "#common/sources.ts";
import type { RenderMode } from "#common/stream.ts";
import { Callbacks } from "#platform/media/client/callbacks.ts";
import { happenings } from "#platform/media/client/happenings.ts";
import { Levels } from "#platform/media/client/levels.ts";
import { type Line, Mirror } from "#platform/media/client/mirror.ts";
import { NativeDisplay } from "#platform/media/client/nativeDisplay.ts";
import { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";
import { NativeScene } from "#platform/media/client/nativeScene.ts";
import { NativeSource } from "#platform/media/client/nativeSource.ts";
import { NativeVolControl } from "#platform/media/client/nativeVolControl.ts";
import { assistantOperations } from "#platform/media/client/operations/assistant.ts";
import { effectOperations } from "#platform/media/client/operations/effects.ts";
import { linkMicOperations } from "#platform/media/client/operations/linkMic.ts";
import { machineOperations } from "#platform/media/client/operations/machine.ts";
import { sceneOperations } from "#platform/media/client/operations/scenes.ts";
import { soundOperations } from "#platform/media/client/operations/sound.ts";
import { startOperations } from "#platform/media/client/operations/start.ts";
import { streamOperations } from "#platform/media/client/operations/stream.ts";
import { SharedFrames } from "#platform/media/client/sharedFrames.ts";
import { showSource } from "#platform/media/client/sourcePicture.ts";
import { showSurfaces } from "#platform/media/client/surfaces/showSurfaces.ts";
import { windowOf } from "#platform/media/client/windowOf.ts";
import type { Programme, Uuid } from "#platform/media/programme/programme.ts";
import type { Running } from "#platform/media/programme/running.ts";

/** Client callbacks by the operations that register them. They belong to no object. */
export const clientCallbacks = {
  SetStreamStateCallback: NativeCallbackType.STREAM_STATE,
  SetNetWorkStateCallback: NativeCallbackType.NETWORK_STATE,
  SetRtcResolutionChangedCallback: NativeCallbackType.RTC_RESOLUTION_CHANGED,
  SetRtcVideoAlgCallback: NativeCallbackType.RTC_VIDEO_ALG,
  SetRtcEventCallback: NativeCallbackType.RTC_EVENT,
  SetRtcCodecFallbackCallback: NativeCallbackType.RTC_CODEC_FALLBACK,
  SetRtcQvrtMessageCallback: NativeCallbackType.RTC_QVRT_MESSAGE,
  SetLowerCostCallback: NativeCallbackType.COST_TRACK,
  SetAudioPlayoutCallback: NativeCallbackType.AUDIO_PLAYOUT,
  RegisterListenActiveVolControl: NativeCallbackType.LISTEN_ACTIVE_VOLUME,
  SetTransitionStopedCallback: NativeCallbackType.TRANSTION_STOPPED,
  SetSourceWarnCallbackInfo: NativeCallbackType.SOURCE_WARN_CALLBACK,
  LinkMicSetRoomEventCallback: NativeCallbackType.LINKMIC_ROOM_EVENT,
  LinkMicSetErrorCallback: NativeCallbackType.LINKMIC_ERROR,
  GiftPlayerStateCallback: NativeCallbackType.GIF_PLAYER_STATE,
  SetExceptionDetectCallback: NativeCallbackType.EXCEPTION_DETECT,
  SetBeforeLiveDetectCallback: NativeCallbackType.BEFORE_LIVE_DETECT,
} as const;

/**
 * Only the key counts when registering; the function handed over is accepted for the callers' sake
 * and goes unused.
 */
type Register = (callback: unknown, key: string) => void;

/**
 * The streaming SDK as a page sees it: objects and operations that answer at once. One client a page.
 * Operations that a caller may know but that nothing here can carry out are absent.
 */
export function openClient(line: Line) {
  const mirror = new Mirror(line);
  const callbacks = new Callbacks();
  // Everything made through this client gets this same object, so `keptPlaces` is one set for the
  // whole client and starts empty.
  const connection: Connection = { mirror, callbacks, keptPlaces: new Set() };
  const levels = new Levels(mirror);
  const frames = new SharedFrames(mirror);
  // Both subscriptions are in place before the client is returned, so nothing that a caller sets
  // off through it can come ahead of them.
  mirror.onEvent((event) => callbacks.deliver(event));
  // One change of state may yield several events or none. The newer state comes first in both
  // calls; swapped, each happening would be read backwards.
  mirror.onChange((after, before) => {
    for (const event of happenings(after, before)) callbacks.deliver(event);
  });

  // Kept outside the returned object so that a later `SetServerDisconnectCallback` can end the
  // watch of an earlier one.
  let endWatch: (() => void) | undefined;

  // Turns each pair of the table into a function: `SetStreamStateCallback(f, "k")` registers the
  // type STREAM_STATE under the key "k". `Object.fromEntries` forgets the names, and the cast
  // brings them back for `Client`.
  const registrations = Object.fromEntries(
    Object.entries(clientCallbacks).map(([name, type]): [string, Register] => [
      name,
      (_, key) => callbacks.register(type, "", key),
    ]),
  ) as Record<keyof typeof clientCallbacks, Register>;

  // Each group is called once here, so what it holds in its closure, such as gift places or the
  // exception watch, lasts as long as this client. Where two entries share a name, the later one
  // wins.
  return {
    newScene: (name: string, isHosts: boolean) => NativeScene.create(connection, name, isHosts),
    newSource: (type: SourceType, name: string, settings: string) =>
      NativeSource.create(connection, type, name, settings),
    newFilter: (type: string, name: string) => NativeFilter.create(connection, type, name),
    // The handle goes through `windowOf` first, and a `shown` given as text becomes undefined, so
    // `NativeDisplay.create` sees either an object or nothing.
    newDisplay: (
      handle: unknown,
      mode: RenderMode,
      dpi: number,
      shown?: NativeScene | NativeSource | "",
      width?: number,
      height?: number,
    ) =>
      NativeDisplay.create(connection, {
        window: windowOf(handle),
        mode,
        dpi,
        shown: shown === "" ? undefined : shown,
        width,
        height,
      }),
    soundLevelOf(source: Uuid) {
      // Joining waits until something needs it, and the check keeps repeated calls from joining
      // again.
      if (!mirror.isJoined) mirror.join();
      return levels.of(source);
    },
    // Gets the same `levels` that `soundLevelOf` reads, so no second record of levels arises for a
    // control.
    newVolControl: (source: Uuid) => new NativeVolControl(connection, source, levels),

    /** The record itself, for who reads much of it and follows its changes. */
    programme: (): Programme => mirror.state.programme,
    /** Returns what ends the listening. */
    onProgrammeChange: (listener: () => void) =>
      mirror.onChange((after, before) => {
        // Compares by reference, so a change that only touches `running` stays silent here. A
        // programme altered in place, rather than replaced, would go unnoticed.
        if (after.programme !== before.programme) listener();
      }),
    // Reads the state afresh at each call; whoever keeps the result keeps an older record once it
    // is replaced.
    running: (): Running => mirror.state.running,
    onRunningChange: (listener: () => void) =>
      mirror.onChange((after, before) => {
        if (after.running !== before.running) listener();
      }),

    /** Surfaces that an earlier page left; each can be taken over once. */
    RestoreDisplay: () =>
      Object.values(mirror.state.programme.displays)
        .filter((display) => display.maker !== mirror.document)
        .map(({ uuid, mode, window }) => ({
          render_mode: mode,
          window,
          // Works on the existing display's uuid instead of making a new one. The list is taken
          // when `RestoreDisplay` is called and does not follow later changes.
          takeOver: (handle: unknown, shown?: NativeScene | NativeSource) =>
            NativeDisplay.takeOver(connection, uuid, { window: windowOf(handle), shown }),
        })),

    /** Draws the displays of this page's window, whoever made them. Returns what ends it. */
    ShowSurfaces() {
      if (!mirror.isJoined) mirror.join();
      return showSurfaces(mirror, levels);
    },

    ShowSource(video: HTMLVideoElement, source: Uuid) {
      if (!mirror.isJoined) mirror.join();
      return showSource(mirror, video, source);
    },

    /** The newest picture under a name that `SetFilterSharedMemoryEnable` was given. */
    SharedMemoryReadFrame(name: string) {
      if (!mirror.isJoined) mirror.join();
      return frames.read(name);
    },

    ...registrations,
    // Stands apart from the table because the key comes third here, not second.
    SetClipraVerifySnapshotEnable: (_enable: boolean, _callback: unknown, key: string) =>
      callbacks.register(NativeCallbackType.CLIPRA_VERIFY_SNAPSHOT, "", key),
    /** Called itself, with a JSON text, after the engine was ended on purpose and runs again. */
    SetServerDisconnectCallback(callback: (record: string) => void) {
      // Ends the previous watch, so only the callback given last is told; at the first call there
      // is nothing to end.
      endWatch?.();
      endWatch = mirror.onReplaced(() => {
        // Read when the replacement happens, not at registration, so the record tells the scene
        // and the push state of that moment.
        const { programme, running } = mirror.state;
        const status = running.isPushing
          ? LiveStartState.LIVE_STARTED
          : LiveStartState.LIVE_NOT_START;
        // Goes straight to the function given, past `callbacks`, so no key is involved and none
        // can remove it.
        callback(JSON.stringify({ scene_uuid: programme.currentScene, status }));
      });
    },

    ...startOperations(connection),
    ...sceneOperations(connection),
    ...streamOperations(connection),
    ...soundOperations(connection),
    ...machineOperations(connection),
    ...effectOperations(connection),
    ...assistantOperations(connection),
    ...linkMicOperations(connection),
  };
}

/**
 * Derived from the returned object: an operation added to a group appears here without a
 * declaration of its own.
 */
export type Client = ReturnType<typeof openClient>;
