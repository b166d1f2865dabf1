import type { MonitoringType } from "#common/sound.ts";
import { SourceType } from "#common/sources.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { RenderMode } from "#common/stream.ts";
import type { Size } from "#platform/media/programme/placement.ts";

/**
 * The programme: everything a host has put together, as one plain record. Page, main process and
 * engine each hold a copy and keep it equal by applying the same commands (commands.ts) in the same
 * order. It is never changed in place; what a command leaves alone is shared with the record before.
 * What merely happens (a picture's size, the state of the push) stands in running.ts.
 */
export interface Programme {
  /** In the order in which they were made. */
  readonly scenes: readonly Scene[];
  readonly sources: Readonly<Record<Uuid, Source>>;
  /** The filters of all sources, and those just made that belong to none yet. */
  readonly filters: Readonly<Record<Uuid, Filter>>;
  /** The scene that is edited and previewed; empty while there is none. */
  readonly currentScene: Uuid;
  /**
   * Director mode: what the viewers see until the next transition, a scene of its own with the same
   * sources. Absent while the current scene itself is on the air.
   */
  readonly output?: Scene;
  /** Present while nobody outside may see the programme, whichever scene is shown. */
  readonly cover?: Cover;
  /** A second stream without overlays, while one runs; pureScene.ts says what it shows. */
  readonly pure?: { readonly width: number; readonly height: number };
  readonly stream: StreamSettings;
  readonly displays: Readonly<Record<Uuid, Display>>;
  /** Level meters and strip icons that are drawn into pages, by window and kind. */
  readonly meters: Readonly<Record<string, Meters>>;
  /** Values that callers keep beside the scenes. */
  readonly values: Readonly<Record<string, string>>;
}

/** Made by whoever makes the object, so that it can be used at once. */
export type Uuid = string;
/** A free JSON object. Changes are merged into it; members that nobody knows are kept. */
export type Settings = Readonly<Record<string, unknown>>;

/**
 * What leaves the machine in the programme's place: in every stream and recording, and to the other hosts of a
 * call. The scenes stay as they are.
 */
export interface Cover {
  /** Addresses of the pictures for an upright stream and for a wide one. */
  readonly upright: string;
  readonly wide: string;
  /** Nothing is heard either, whatever begins to sound. */
  readonly isSilent: boolean;
  /** What the page that has laid it wants to find again after its own loss. */
  readonly reason?: Settings;
}

export interface Scene {
  readonly uuid: Uuid;
  readonly name: string;
  /** Whether it is kept for the next start. */
  readonly saved: boolean;
  /**
   * Made by the program for its own use: never listed for the host, and never on the base picture. Its items stand
   * on the display that shows it.
   */
  readonly internal: boolean;
  /** The top layer first. */
  readonly items: readonly Item[];
}

/**
 * An upright stream becomes a wide one, or the other way round. Where a picture lands then depends on its
 * own size, which is known once it is shown: until then its item keeps the old place and a note of it.
 */
export interface TurnedPlace {
  /** Its place in the other shape, to which it goes back unless the host moves it. */
  readonly before: Transform;
  readonly screen: { readonly width: number; readonly height: number };
  /** The place that it got instead; absent while its size is unknown. */
  readonly after?: Transform;
  /** By how much it grows in its new place, if that is known. */
  readonly back?: number;
}

/** A source's place in one scene. The same source may stand in several scenes, placed differently. */
export interface Item {
  readonly source: Uuid;
  /**
   * Always in pixels of the base picture, for a group's members too, so moving an item into a group
   * or out of one never moves its picture. A group's own transform is not used: its box is what its
   * members cover.
   */
  readonly transform: Transform;
  /** A hidden group hides its members. */
  readonly visible: boolean;
  readonly locked: boolean;
  readonly selected: boolean;
  readonly uneditable: boolean;
  readonly dragLimit?: DragLimit;
  /** Since the stream went over to the other shape. */
  readonly turned?: TurnedPlace;
  /** A group's members, the top layer first. Groups are never nested. */
  readonly members?: readonly Item[];
}

/** How a picture is placed; placement.ts works out where it lands. */
export interface Transform {
  /** Where the alignment point lies on the base picture. */
  readonly x: number;
  readonly y: number;
  /** Degrees clockwise around the alignment point. */
  readonly rotation: number;
  /** Of the picture's own size; negative values mirror it. */
  readonly scaleX: number;
  readonly scaleY: number;
  readonly alignment: Alignment;
  readonly bounds: Bounds;
  readonly boundsAlignment: Alignment;
  readonly boundsWidth: number;
  readonly boundsHeight: number;
  /** In pixels of the source's picture. */
  readonly crop: Crop;
}

export interface Crop {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** A point of a box: columns left to right, then rows top to bottom. */
export const Alignment = {
  TOP_LEFT: 0,
  TOP: 1,
  TOP_RIGHT: 2,
  LEFT: 3,
  CENTER: 4,
  RIGHT: 5,
  BOTTOM_LEFT: 6,
  BOTTOM: 7,
  BOTTOM_RIGHT: 8,
} as const;
export type Alignment = (typeof Alignment)[keyof typeof Alignment];

/** How a picture is fitted into its bounds. */
export const Bounds = {
  /** No bounds: its own size times its scale. */
  NONE: 0,
  STRETCH: 1,
  /** As large as fits in. */
  INSIDE: 2,
  /** As small as covers them. */
  OUTSIDE: 3,
  TO_WIDTH: 4,
  TO_HEIGHT: 5,
  /** Made smaller where it is too large, never larger. */
  AT_MOST: 6,
} as const;
export type Bounds = (typeof Bounds)[keyof typeof Bounds];

/** Where an item may be dragged, in pixels of the base picture, and whether it may be scaled. */
export interface DragLimit {
  readonly area?: {
    readonly x: number;
    readonly y: number;
    readonly width: number;
    readonly height: number;
  };
  readonly scalable: boolean;
}

export interface Source {
  readonly uuid: Uuid;
  readonly type: SourceType;
  readonly name: string;
  readonly settings: SourceSettingValues;
  /** In working order. */
  readonly filters: readonly Uuid[];
  readonly sound: Sound;
  readonly saved: boolean;
  /** The default microphone or the desktop's sound: belongs to no scene and is never dropped. */
  readonly isDefaultDevice: boolean;
  /** The flags with which it comes into a scene. */
  readonly flags: ItemFlags;
  readonly scaleFilter: number;
  readonly deinterlaceMode: number;
  readonly deinterlaceFieldOrder: number;
  /** The size of the pictures that the host has placed: one of another size fills the same place. */
  readonly placedFor?: Size;
  /** Nobody holds it any more: it goes as soon as no scene shows it. */
  readonly released: boolean;
  /** It goes by itself, from every scene, and is never kept. */
  readonly ending?: Ending | undefined;
}

/**
 * When something ends by itself. Main sees to it (`main/endings.ts`), which outlives every page, the engine and all
 * of Chromium.
 */
export type Ending =
  /** In milliseconds. */
  | { readonly after: number }
  /** With the page that this window shows now. */
  | { readonly page: number }
  /** With this process. */
  | { readonly process: number }
  /** Once it is over, and for a source also when it is seen no longer. */
  | { readonly played: true };

export type ItemFlags = Pick<Item, "visible" | "locked" | "selected" | "uneditable">;

/** What the mixer sets for a source. */
export interface Sound {
  /** 0 to 100. */
  readonly volume: number;
  readonly muted: boolean;
  /** 0 left, 50 middle, 100 right. */
  readonly balance: number;
  readonly mono: boolean;
  /** Milliseconds by which the sound comes later; below 0 earlier, as far as that can be done. */
  readonly syncOffset: number;
  readonly monitoring: MonitoringType;
  readonly useDeviceTiming: boolean;
  /** Of a microphone or the desktop's sound: "default", "none", or the device's id. */
  readonly device: string;
}

export interface Filter {
  readonly uuid: Uuid;
  readonly type: string;
  readonly name: string;
  readonly settings: Settings;
  readonly visible: boolean;
  /** Viewers see these in place of its own for a while. One that is set meanwhile counts at once. */
  readonly meanwhile?: Meanwhile | undefined;
}

export interface Meanwhile {
  readonly settings: Settings;
  readonly ending: Ending;
}

/**
 * The stream's settings under the names that callers use: `ResolutionType`, `FpsType`, `AudioMode`,
 * `AudioChannels`, `EncodeLevel`, `EncodeType`, `IsLandscape` ... streamFormat.ts reads them.
 */
export type StreamSettings = Settings;

/** A live picture in a page, beneath the page's own content. */
export interface Display {
  readonly uuid: Uuid;
  /** The page document that made it. One that outlives its document can be taken over by the next. */
  readonly maker: string;
  /** The window whose page shows it. */
  readonly window: number;
  readonly mode: RenderMode;
  /** For a projection: what it shows. */
  readonly scene?: Uuid;
  readonly source?: Uuid;
  /** In page pixels; the picture is fitted in with its proportions kept. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly dpi: number;
  readonly visible: boolean;
  readonly background: readonly [red: number, green: number, blue: number];
}

export interface Meters {
  readonly window: number;
  /** 0 level meters, 1 strip icons. */
  readonly kind: number;
  readonly dpi: number;
  readonly areas: readonly {
    readonly uuid: Uuid;
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
    readonly hide: boolean;
  }[];
}

export const DEFAULT_MICROPHONE: Uuid = "default-microphone";
export const DESKTOP_SOUND: Uuid = "desktop-sound";

export const plainTransform: Transform = {
  x: 0,
  y: 0,
  rotation: 0,
  scaleX: 1,
  scaleY: 1,
  alignment: Alignment.TOP_LEFT,
  bounds: Bounds.NONE,
  boundsAlignment: Alignment.CENTER,
  boundsWidth: 0,
  boundsHeight: 0,
  crop: { left: 0, top: 0, right: 0, bottom: 0 },
};

export const plainSound: Sound = {
  volume: 100,
  muted: false,
  balance: 50,
  mono: false,
  syncOffset: 0,
  monitoring: 0,
  useDeviceTiming: true,
  device: "default",
};

export function newSource(
  uuid: Uuid,
  type: SourceType,
  name: string,
  settings: SourceSettingValues = {},
): Source {
  return {
    uuid,
    type,
    name,
    settings,
    filters: [],
    sound: plainSound,
    saved: true,
    isDefaultDevice: false,
    flags: { visible: true, locked: false, selected: false, uneditable: false },
    scaleFilter: 0,
    deinterlaceMode: 0,
    deinterlaceFieldOrder: 0,
    released: false,
  };
}

/** What a host has before he has made anything: no scene, his microphone and the desktop's sound. */
export const emptyProgramme: Programme = {
  scenes: [],
  sources: {
    [DEFAULT_MICROPHONE]: {
      ...newSource(DEFAULT_MICROPHONE, SourceType.AUDIO_INPUT, "麦克风"),
      isDefaultDevice: true,
    },
    [DESKTOP_SOUND]: {
      ...newSource(DESKTOP_SOUND, SourceType.AUDIO_OUTPUT, "桌面音频"),
      isDefaultDevice: true,
    },
  },
  filters: {},
  currentScene: "",
  stream: {},
  displays: {},
  meters: {},
  values: {},
};

/** The scene that the viewers see. */
export function outputScene(programme: Programme): Scene | undefined {
  return programme.output ?? sceneOf(programme, programme.currentScene);
}

/** Finds the output scene too. */
export function sceneOf(programme: Programme, uuid: Uuid): Scene | undefined {
  if (programme.output?.uuid === uuid) return programme.output;
  return programme.scenes.find((scene) => scene.uuid === uuid);
}

/** Every item of a scene, a group before its members, the top layer first. */
export function itemsOf(scene: Pick<Scene, "items">): Item[] {
  return scene.items.flatMap((item) => [item, ...(item.members ?? [])]);
}

export function itemOf(scene: Pick<Scene, "items"> | undefined, source: Uuid): Item | undefined {
  return scene && itemsOf(scene).find((item) => item.source === source);
}
