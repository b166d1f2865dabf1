import { IpcChannel } from "#common/ipcChannel.ts";
import type { Background } from "#gateway/protocol/calls/greenMaterial.ts";
import { flag, list, maybe, named, number, record, text, value, whole } from "#windows/contract.ts";

/** A part of the camera's picture that its green screen leaves alone, on a picture 213 wide. */
export interface UnmaskRegion {
  /** The corner of a rectangle, the middle of a circle. */
  readonly pos_x: number;
  readonly pos_y: number;
  readonly width?: number;
  readonly height?: number;
  readonly radius?: number;
  /** 0 a rectangle, 1 a circle. */
  readonly shape: number;
}

/** What has come of an adjustment by the service. */
export interface GreenAiAnswer {
  readonly type: "error" | "info" | "confirm";
  readonly message: string;
  readonly requestId?: string | undefined;
  /** JSON texts of what was asked and answered. */
  readonly response?: string | undefined;
  readonly params?: string;
  /** As they were before, to be put back. */
  readonly settings?: object;
  readonly sourceId?: string;
  /** Milliseconds that it took. */
  readonly time?: number;
}

type Settings = Readonly<Record<string, unknown>>;
const camera = { sourceId: text } as const;

/** How windows change a camera's green screen. */
export const greenChanges = {
  /** "open" or "close". Without a camera none is meant. */
  [IpcChannel.EVENT_GREEN_ENABLE]: { sourceId: maybe(text), status: text },
  [IpcChannel.EVENT_GREEN_SETTING]: {
    ...camera,
    signal: text,
    data: record<Settings>(),
    /** Each kind of cloth has settings of its own. */
    screenType: maybe(number),
  },
  /** A record, or its JSON text. */
  [IpcChannel.EVENT_GREEN_COLOR]: { ...camera, newSetting: value<Settings | string>() },
  /** It suits itself to the cloth. */
  [IpcChannel.EVENT_GREEN_SETTING_ADJUST]: camera,
  [IpcChannel.EVENT_GREEN_ZONE]: {
    ...camera,
    isOpenUnmask: maybe(flag),
    unmaskRegions: maybe(list<UnmaskRegion>()),
    ...Object.fromEntries(
      ["effective", "uneffective"].flatMap((kind) =>
        ["Left", "Right", "Top", "Bottom"].map((side) => [kind + side, maybe(number)]),
      ),
    ),
  },
  /** Asks for a still of the camera, which comes by main. */
  [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: camera,
  /** A picture for behind the host. */
  [IpcChannel.EVENT_GREEN_BG]: whole<Partial<Background>>(),
} as const;

/** The editor asks for an adjustment by the service, under these names. */
export const greenAdjustment = {
  says: { GREEN_AI_ADJUST: named<[sourceId: string]>() },
  hears: { GREEN_AI_ADJUST_CALLBACK: named<[GreenAiAnswer]>() },
} as const;

/** How the camera's green screen is set. */
export const shownGreen = {
  [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: whole<Settings>(),
} as const;
