import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { CodecFailureReason, RenderMode } from "#common/stream.ts";
import type { Wish } from "#platform/media/broker/wish.ts";
import { Composition, shownItems } from "#platform/media/engine/composing/composition.ts";
import type { Contents } from "#platform/media/engine/composing/contents.ts";
import { CoverPicture } from "#platform/media/engine/composing/coverPicture.ts";
import { StreamEncoder } from "#platform/media/engine/composing/encoder.ts";
import { type SlowSource, SlowSources } from "#platform/media/engine/composing/slowSources.ts";
import type { Surface } from "#platform/media/engine/composing/surfaces.ts";
import { Transition } from "#platform/media/engine/composing/transition.ts";
import type { Taps } from "#platform/media/engine/pixels/drawing.ts";
import { broadcastColours } from "#platform/media/engine/pixels/frames.ts";
import { bytesOf, layoutOf } from "#platform/media/engine/pixels/picture.ts";
import type { Texture } from "#platform/media/engine/pixels/texture.ts";
import { JointPicture } from "#platform/media/engine/room/jointPicture.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import {
  type Change,
  changedHere,
  confirmedIn,
  type Copy,
  copyOf,
  type Numbered,
  shownBy,
} from "#platform/media/programme/copy.ts";
import { ScaleFilterType } from "#platform/media/programme/pictureForms.ts";
import type { Size } from "#platform/media/programme/placement.ts";
import {
  type Display,
  outputScene,
  type Programme,
  type Scene,
  sceneOf,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import { pureScene } from "#platform/media/programme/pureScene.ts";
import { cameraRate } from "#platform/media/programme/settingValues.ts";
import { type StreamFormat, streamFormat } from "#platform/media/programme/streamFormat.ts";
import { waitsForSizes } from "#platform/media/programme/turnedScreen.ts";
import type { MediaEvent, PictureFigures } from "#platform/media/protocol.ts";

/** Milliseconds after which an engine sends its pictures as they are. */
const LONGEST_WAIT = 3000;

/** Composes, encodes and shows the programme, picture after picture at the stream's rate. */
export class Studio {
  #copy: Copy;
  /** Whether anybody takes the encoded streams. */
  isTaken = false;
  readonly surfaces = new Set<Surface>();
  readonly joint: JointPicture;
  /** What the viewers see of this host; guests stand beside it. */
  onAir: Texture | undefined;
  readonly #contents: Contents;
  readonly #tell: (event: MediaEvent) => void;
  /** Hands on a change that was made here. */
  readonly #change: (command: Command, writer: string) => void;
  /** One a stream: the programme's, and that of the one without overlays. */
  readonly #encoders: readonly [StreamEncoder, ...StreamEncoder[]];
  readonly #compositions = new Map<Uuid, Composition>();
  readonly #used = new Set<Uuid>();
  readonly #cover = new CoverPicture();
  #transition: Transition | undefined;
  #composed = 0;
  #late = 0;
  #lateBefore = 0;
  readonly #slow = new SlowSources();
  /**
   * What viewers saw when the engine before this one was lost. Until it is all there again their last picture
   * stands: a layer that comes later would show what the host has covered with it.
   */
  #awaited: ReadonlySet<Uuid>;
  #renderTime = 0;

  constructor(
    numbered: Numbered,
    contents: Contents,
    send: (message: Uint8Array) => void,
    tell: (event: MediaEvent) => void,
    change: (command: Command, writer: string) => void,
    awaited: ReadonlySet<Uuid> = new Set(),
  ) {
    this.#awaited = awaited;
    this.#copy = copyOf(numbered, crypto.randomUUID());
    this.#contents = contents;
    this.joint = new JointPicture(contents);
    this.#tell = tell;
    this.#change = change;
    const info = { reason: CodecFailureReason.HW_ENCODER_FALLBACK_2_SOFT };
    const tellFallback = () =>
      tell({ type: NativeCallbackType.RTC_CODEC_FALLBACK, owner: "", info });
    this.#encoders = [new StreamEncoder(0, send, tellFallback), new StreamEncoder(1, send)];
  }

  get programme(): Programme {
    return shownBy(this.#copy);
  }

  /** Main tells of a change. The engine's other thread has seen to it that none is missing. */
  confirm(change: Change): void {
    this.#copy = confirmedIn(this.#copy, change) ?? this.#copy;
  }

  /** A change was missed. What was changed here and is on its way to main comes back as another's. */
  replace(whole: Numbered): void {
    this.#copy = copyOf(whole, crypto.randomUUID());
  }

  /** Never ends. A picture that fails is reported and the next one tried. */
  async run(): Promise<never> {
    let due = performance.now();
    for (;;) {
      const begin = performance.now();
      try {
        await this.#picture(performance.timeOrigin + begin);
      } catch (error) {
        console.error("[engine] a picture failed", error);
      }
      const end = performance.now();
      this.#renderTime += (end - begin - this.#renderTime) / 10;
      this.#composed++;
      const step = 1000 / streamFormat(this.programme.stream).fps;
      due += step;
      if (end > due + step) {
        const missed = Math.floor((end - due) / step);
        this.#late += missed;
        due += missed * step;
      }
      await new Promise((resolve) => setTimeout(resolve, Math.max(0, due - performance.now())));
    }
  }

  /** Some packets were lost: the next picture needs none of them. */
  beginAnew(): void {
    for (const encoder of this.#encoders) encoder.rest();
  }

  /** The most bits a second that a stream's line carries. */
  limit(stream: number, bitrate = Infinity, key = false): void {
    const encoder = this.#encoders[stream];
    if (!encoder) return;
    encoder.limit = bitrate;
    if (key) encoder.rest();
  }

  get figures(): PictureFigures {
    const [{ figures }] = this.#encoders;
    return {
      time: performance.now(),
      composed: this.#composed,
      late: this.#late,
      encoded: figures.encoded,
      dropped: figures.dropped,
      spared: figures.spared,
      quality: figures.quality,
      renderTime: this.#renderTime,
    };
  }

  /** Call it once a second: the sources because of which the viewers' picture stutters. */
  findSlowSources(): SlowSource[] {
    const { fps } = streamFormat(this.programme.stream);
    const output = outputScene(this.programme);
    const costs = this.#compositions.get(keyOf(output, streamFormat(this.programme.stream)))?.costs;
    const rates = new Map(this.#contents.facts());
    const seconds = shownItems(output?.items ?? []).map(({ source }) => {
      const { type, settings = {} } = this.programme.sources[source] ?? {};
      const wanted = Math.min(fps, cameraRate(settings, fps));
      const camera = { came: rates.get(source)?.activeFps ?? 0, wanted };
      const cost = ((costs?.get(source) ?? 0) * fps) / 1000;
      return { source, cost, ...(type === SourceType.CAMERA && { camera }) };
    });
    const isLate = this.#late > this.#lateBefore;
    this.#lateBefore = this.#late;
    return this.#slow.second(seconds, isLate);
  }

  /** The viewers' picture goes over from what it was `before`; at once when the duration is 0. */
  beginTransition(before: Programme, duration: number): void {
    this.#transition?.free();
    this.#transition = duration > 0 ? new Transition(before, duration) : undefined;
    if (!this.#transition) this.#endOfTransition();
  }

  /** The programme's sources and those that are still seen in a picture that fades out. */
  get sources(): Programme["sources"] {
    const { sources } = this.programme;
    return this.#transition ? { ...this.#transition.sources, ...sources } : sources;
  }

  /** In a stream that has changed its shape, viewers see each picture in its new place at once. */
  #placeTurned(): void {
    if (!waitsForSizes(this.programme)) return;
    const sizes = [...this.#contents.facts()].filter(([, { width }]) => width > 0);
    const command: Command = {
      do: "placeTurned",
      sizes: Object.fromEntries(sizes.map(([source, facts]) => [source, sizeOf(facts)])),
    };
    const changed = changedHere(this.#copy, [command]);
    if (!changed || shownBy(changed) === this.programme) return;
    this.#copy = changed;
    this.#change(command, changed.writer);
  }

  async #picture(time: number): Promise<void> {
    this.#placeTurned();
    const { programme } = this;
    const format = streamFormat(programme.stream);
    const waiting = [...this.surfaces].filter((surface) => surface.isWaiting);
    const output = outputScene(programme);
    const pure = programme.pure && pureScene(programme);
    const views = waiting.map((surface) => ({ surface, view: viewOf(surface.wish, programme) }));

    const scenes = new Set([
      output,
      this.#transition?.from,
      pure,
      ...views.map(({ view }) => view?.scene),
    ]);
    const seen = new Set(views.flatMap(({ view }) => view?.source ?? []));
    for (const scene of scenes)
      for (const item of shownItems(scene?.items ?? [])) seen.add(item.source);
    await this.#contents.refresh(seen, time);

    this.#used.clear();
    const composed = this.#onAir(output, format, time);
    const cover = this.#cover.in(format, programme.cover);
    const onAir = (this.onAir = cover ?? composed);
    const hasGuests = this.isTaken && !cover;
    const streams = [{ texture: await this.joint.mix(onAir, time, hasGuests), format }];
    if (pure && programme.pure) {
      const pureFormat = { ...format, ...sizeOf(programme.pure) };
      const texture =
        this.#cover.in(pureFormat, programme.cover) ?? this.compose(pure, pureFormat, format);
      streams.push({ texture, format: pureFormat });
    }
    const isWhole = cover !== undefined || this.#isWhole(output);
    for (const [stream, { texture, format: size }] of isWhole ? streams.entries() : [])
      this.#encode(this.#encoders[stream], texture, size, time, cover !== undefined);
    for (const { surface, view } of views) {
      if (!view) continue;
      const texture = view.isOutput ? onAir : this.#textureIn(view, format);
      if (texture?.picture) surface.show(texture, time);
    }
    for (const [uuid, composition] of this.#compositions)
      if (!this.#used.has(uuid)) {
        composition.free();
        this.#compositions.delete(uuid);
      }
  }

  #isWhole(output: Scene | undefined): boolean {
    if (this.#awaited.size === 0) return true;
    const isThere = shownItems(output?.items ?? []).every(
      ({ source }) => !this.#awaited.has(source) || this.#contents.filteredOf(source)?.picture,
    );
    if (!isThere && performance.now() < LONGEST_WAIT) return false;
    this.#awaited = new Set();
    return true;
  }

  #onAir(output: Scene | undefined, format: StreamFormat, time: number): Texture {
    const next = this.compose(output, format);
    const transition = this.#transition;
    if (!transition) return next;
    if (transition.isOver(time)) {
      transition.free();
      this.#transition = undefined;
      this.#endOfTransition();
      return next;
    }
    return transition.mix((scene) => this.compose(scene, format, format, "before "), next, time);
  }

  #endOfTransition(): void {
    const info = outputScene(this.programme)?.name ?? "";
    this.#tell({ type: NativeCallbackType.TRANSTION_STOPPED, owner: "", info });
  }

  /** `base` is the size in which the scene's placements count. */
  compose(scene: Scene | undefined, size: Size, base = size, prefix = ""): Texture {
    const key = prefix + keyOf(scene, size);
    let composition = this.#compositions.get(key);
    if (!composition) {
      composition = new Composition(size);
      this.#compositions.set(key, composition);
    }
    this.#used.add(key);
    composition.compose(scene, base, {
      textureOf: (source) => this.#contents.filteredOf(source),
      tapsOf: (source) => taps[this.sources[source]?.scaleFilter as ScaleFilterType] ?? 2,
    });
    return composition.texture;
  }

  #textureIn({ scene, source, isRaw, size }: View, format: StreamFormat): Texture | undefined {
    if (source === undefined) return this.compose(scene, size ?? format);
    return isRaw ? this.#contents.rawOf(source) : this.#contents.filteredOf(source);
  }

  #encode(
    encoder: StreamEncoder | undefined,
    { picture }: Texture,
    format: StreamFormat,
    time: number,
    isCover: boolean,
  ): void {
    if (!encoder || !picture) return;
    if (!this.isTaken) {
      encoder.rest();
      return;
    }
    const frame = new VideoFrame(bytesOf(picture), {
      format: "I420",
      codedWidth: format.width,
      codedHeight: format.height,
      layout: layoutOf(picture),
      timestamp: Math.round(time * 1000),
      colorSpace: broadcastColours,
    });
    try {
      encoder.encode(frame, format, isCover);
    } finally {
      frame.close();
    }
  }
}

const taps: Partial<Record<ScaleFilterType, Taps>> = {
  [ScaleFilterType.POINT]: 1,
  [ScaleFilterType.BICUBIC]: 4,
  [ScaleFilterType.LANCZOS]: 6,
};

interface View {
  readonly isOutput?: boolean;
  readonly scene?: Scene | undefined;
  /** Where a scene's placements do not count in the stream's pixels. */
  readonly size?: Size;
  readonly source?: Uuid;
  readonly isRaw?: boolean;
}

/** What a page wants to see; nothing once its display is gone. */
function viewOf(wish: Wish, programme: Programme): View | undefined {
  if ("levels" in wish || "standstill" in wish) return undefined;
  if ("source" in wish) return { source: wish.source, isRaw: !wish.filtered };
  const display = programme.displays[wish.display];
  if (!display?.visible) return undefined;
  if (display.source !== undefined) return { source: display.source };
  if (display.scene) {
    const scene = sceneOf(programme, display.scene);
    return guestModes.has(display.mode) ? { scene, size: pixelsOf(display) } : { scene };
  }
  if (display.mode === RenderMode.OUTPUT_RENDERING || !programme.output) return { isOutput: true };
  return { scene: sceneOf(programme, programme.currentScene) };
}

/** Guests' pictures are placed in the pixels of the display that shows them. */
const guestModes: ReadonlySet<RenderMode> = new Set([
  RenderMode.LINKMIC_RENDERING,
  RenderMode.PROJECTION_LINKMIC_RENDERING,
]);

function pixelsOf({ width, height, dpi }: Display): Size {
  const even = (value: number) => Math.max(2, 2 * Math.round((value * dpi) / 2));
  return { width: even(width), height: even(height) };
}

function keyOf(scene: Scene | undefined, { width, height }: Size): string {
  return `${scene?.uuid ?? ""} ${width} ${height}`;
}

function sizeOf({ width, height }: Size): Size {
  return { width, height };
}
