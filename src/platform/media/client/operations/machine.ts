import type { DetectedException } from "#common/exceptions.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { GpuSelection } from "#common/stream.ts";
import { isValueOf } from "#common/text.ts";
import { ExceptionWatch } from "#platform/media/client/exceptionWatch.ts";
import { endMeters, setMeters } from "#platform/media/client/meters.ts";
import { type Connection, type Outcome, settingsIn } from "#platform/media/client/nativeObject.ts";
import { windowOf } from "#platform/media/client/windowOf.ts";
import { VIDEO_LEVEL } from "#platform/media/programme/lookSpacing.ts";
import { memoryLimitOf } from "#platform/media/programme/memoryLimit.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { ChoiceKind, Statistics } from "#platform/media/protocol.ts";

const OPEN_TASK_MANAGER = 1;
/** Pictures, sounds and films of a running live. */
const EXAMINED_EVERY = 10_000;
/** The host reads one at a time: of two within a second he would never hear the other. */
const EXCEPTION_EVERY = 1200;
/** Between the two pictures that are taken of a product. */
const SECOND_PICTURE = 1000;

/** The machine, its figures, and pictures taken of the programme. */
export function machineOperations({ mirror, callbacks }: Connection) {
  const drawMeters = (handle: unknown, kind: number, areas: string, dpi: number) =>
    setMeters(mirror, { window: windowOf(handle), kind, dpi }, areas);

  const watch = new ExceptionWatch();
  let statistics: Statistics | undefined;
  const askStatistics = async () => {
    statistics = await mirror.request("statistics");
  };

  let told = Promise.resolve();
  const tellExceptions = (exceptions: readonly DetectedException[]) => {
    for (const exception of exceptions) {
      const info = { extInfo: JSON.stringify(exception) };
      told = told.then(() => {
        callbacks.deliver({ type: NativeCallbackType.EXCEPTION_DETECT, owner: "", info });
        return new Promise((done) => setTimeout(done, EXCEPTION_EVERY));
      });
    }
  };
  let examining: ReturnType<typeof setInterval> | undefined;
  const examine = () => {
    if (!mirror.state.running.isPushing) return;
    mirror.request("examineLive").then(
      (found) => tellExceptions(watch.takeExamined(found, EXAMINED_EVERY / 1000)),
      (error: unknown) => console.warn("[media] the live cannot be examined", error),
    );
  };

  const takePicture = (times: number) => {
    mirror.request("snapshot", {}).then(
      (image_path) => {
        const info = { image_path, times };
        callbacks.deliver({ type: NativeCallbackType.CLIPRA_VERIFY_SNAPSHOT, owner: "", info });
      },
      (error: unknown) => console.warn("[media] no picture of the product", error),
    );
  };

  return {
    /** JSON. Works before the start. */
    GetGPUAdapterInfo(selection: GpuSelection): string {
      const adapters = mirror.ask("adapters");
      const chosen = adapters.filter(
        ({ adapterType }) => selection === GpuSelection.GPU_ALL || adapterType === selection,
      );
      return JSON.stringify(chosen);
    },
    /** The engine reckons on the processor. */
    IsOpenclSupported: (): Outcome => ({ ret: false }),
    InputTypeValid: (type: SourceType) =>
      isValueOf(SourceType, type) && !isSource(type, "unavailable"),
    /** What a new source shows where the desktop's own window asks the host for it; empty where lists do. */
    GetDesktopChoice: (kind: ChoiceKind) => mirror.ask("desktopChoice", kind),
    GetPCBasicInfo: () => ({
      gl_version: "",
      gpu_renderer: mirror.ask("adapters")[0]?.adapterName ?? "",
      camera_info: mirror.state.running.devices.cameras.map(({ name }) => name).join(";"),
      encoder: "h264",
      preset: "",
    }),
    /** Asked each second while a page follows the live: it gets the last ones, the next are on their way. */
    GetLiveRoomStats() {
      statistics ??= mirror.ask("statistics");
      askStatistics().catch((error: unknown) => console.warn("[media] no statistics", error));
      const { programme, running } = mirror.state;
      const { fps: wantedFps } = streamFormat(programme.stream);
      const { network, push, isStill } = running;
      const memoryLimit = memoryLimitOf(programme);
      const figures = { ...statistics, network, push, isStill, wantedFps, memoryLimit };
      tellExceptions(watch.take(figures));
      return statistics;
    },
    /** What the pictures cost, once a second in the program's log. */
    EnableVideoThreadLog: (on: boolean) => mirror.tell("logPictures", on),
    StartExceptionDetect(on: boolean) {
      watch.set(on);
      clearInterval(examining);
      if (on) examining = setInterval(examine, EXAMINED_EVERY);
    },
    /** What has gone wrong since the watch began, as JSON text. */
    GetExceptionDetectResult: () => ({
      ret: true,
      detectRes: JSON.stringify({ exceptionList: watch.exceptionList }),
    }),
    /** The findings come by callback. */
    StartBeforeLiveDetect: (request: string) => mirror.tell("diagnose", settingsIn(request)),
    StopBeforeLiveDetect: () => mirror.tell("stopDiagnosis"),
    /** What is to be known of a film, by its path or address. */
    ReadFilm: (film: string) => mirror.request("filmFigures", film),
    MakeSmallerFilm: (film: string) => mirror.request("smallerFilm", film),
    /** A tip's button: only the one for the task manager is the machine's business. Fails where there is none. */
    async CallButtonAction(action: number): Promise<void> {
      if (action === OPEN_TASK_MANAGER) await mirror.request("openTaskManager");
    },
    /** Of the steps by which the program does with less: the higher, the less its effects cost. */
    SetRtcVideoAlgLevel: (level: number) =>
      mirror.apply({ do: "setValue", key: VIDEO_LEVEL, value: String(level) }),
    GetNetWorkState: () => mirror.state.running.network,
    AeroEnabled: () => true,
    PreventScreenLock: keepScreenOn,
    GetHighestMemoryConsumingProcess: (count: number) => mirror.ask("processesByMemory", count),

    UpdateFontList: (names: readonly string[]) => mirror.ask("fonts", names),
    /** No font comes with the program: what counts is whether the host has installed it by now. */
    InstallFonts(fonts: readonly { name: string }[]) {
      const found = mirror.ask(
        "fonts",
        fonts.map(({ name }) => name),
      );
      const missing = new Set(found.filter((font) => font.need_install).map(({ name }) => name));
      return fonts.map((font) => ({ ...font, success: !missing.has(font.name) }));
    },

    /** A source's picture as a local file, raw or after its filters. */
    AiCopilotGetSnapShot(source: Uuid, stage: number) {
      const path = mirror.ask("snapshot", { source, filtered: stage !== 3 });
      return { ret: path !== "", path };
    },
    /** Two pictures of the programme, one after the other, by callback. */
    ClipraVerifySnapshot(_item: number, _from: number) {
      takePicture(0);
      setTimeout(() => takePicture(1), SECOND_PICTURE);
    },

    /** Level meters (kind 0) or strip icons (1), drawn into another window's page. */
    NativeRenderStart: drawMeters,
    NativeRenderUpdate: drawMeters,
    NativeRenderEnd: (handle: unknown, kind: number) =>
      endMeters(mirror, { window: windowOf(handle), kind }),
  };
}

let isScreenKeptOn = false;

/** Holds while the page can be seen; the next call takes it again. */
function keepScreenOn(): void {
  if (isScreenKeptOn) return;
  isScreenKeptOn = true;
  const forget = () => {
    isScreenKeptOn = false;
  };
  navigator.wakeLock
    .request("screen")
    .then((lock) => lock.addEventListener("release", forget))
    .catch(forget);
}
