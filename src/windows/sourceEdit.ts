import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import type { TransformAction } from "#common/sceneEditing.ts";
import type { SourceType, TimerCounterMode, TimerShowMode } from "#common/sources.ts";
import { WindowType } from "#common/windowType.ts";
import {
  flag,
  list,
  maybe,
  named,
  number,
  question,
  record,
  text,
  value,
  type WindowContract,
} from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";
import {
  filterAnswer,
  filterChanges,
  type FilterRecord,
  shownFilters,
} from "#windows/messages/filters.ts";
import { greenAdjustment, greenChanges, shownGreen } from "#windows/messages/green.ts";
import { soundChanges, type SoundRecord } from "#windows/messages/sounds.ts";

/** A window that can be captured. */
export interface CapturableWindow {
  readonly windowName: string;
  readonly windowValue: string;
}

/** What a timer shows and how; what it was never set to is missing. */
export interface TimerConfig {
  readonly showMode?: TimerShowMode | undefined;
  readonly counterMode?: TimerCounterMode | undefined;
  /** "YYYY-MM-DD HH:mm:ss"; a countdown's length is its time of day. */
  readonly timePicker?: string | undefined;
  readonly fontColor?: { readonly r: number; readonly g: number; readonly b: number };
  readonly font?: string | undefined;
}

/** What the host has changed of a timer; the button starts it. */
export type TimerChange =
  | {
      readonly [Key in keyof TimerConfig]-?: { key: Key; value?: TimerConfig[Key] };
    }[keyof TimerConfig]
  | { key: "btn-clk"; value: "" };

export interface Font {
  readonly name: string;
  /** The system does not have it. */
  readonly need_install: boolean;
}

type Settings = Readonly<Record<string, unknown>>;

/** Edits one source: its settings, and a camera's filters. */
export const sourceEdit = {
  type: WindowType.SOURCE_EDIT,
  opened: {
    sourceId: text,
    sourceType: value<SourceType | undefined>(),
    sourceUuid: text,
    /** Records as JSON text, as the engine gives them. */
    sourceSetting: maybe(text),
    sourceProperty: maybe(text),
    filters: list<FilterRecord>(),
    volControl: maybe(record<SoundRecord>()),
    windowInfos: maybe(list<CapturableWindow>()),
    timerSourceConfig: maybe(record<object>()),
    size: maybe(record<{ readonly width?: number; readonly height?: number }>()),
    name: text,
    enable1080: flag,
    sceneId: maybe(text),
    /** Scene and source by their names. */
    titleName: text,
    /** JSON texts. */
    meiyanInitConfig: maybe(text),
    meitiInitConfig: maybe(text),
    /** Order of a camera's tabs. */
    sortCameraTabs: maybe(text),
  },
  says: {
    ...filterChanges,
    ...soundChanges,
    ...greenChanges,
    ...greenAdjustment.says,
    /** Only what has changed, as JSON text. */
    [IpcChannel.EVENT_UPDATE_SOURCE_SETTING]: { sourceId: text, newSetting: text },
    /** The window closes; a source that has got no file goes with it. */
    [IpcChannel.EVENT_DELETE_SOURCE_SETTING]: { sourceId: text, newSetting: text },
    [IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK]: {
      sourceId: text,
      buttonName: text,
      type: maybe(value<TransformAction>()),
    },
    [WindowEvent.CREATE_TIMERSOURCE_DISPLAY]: { sourceId: text },
    [WindowEvent.GET_TIMERGROUP_CONFIG]: { sourceId: text },
    [WindowEvent.UPDATE_TIMERGROUP_CONFIG]: { sourceId: text, changed: record<TimerChange>() },
    /** The scene's picture in the window is no longer shown; `mapId` is the source's id. */
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: {
      webContentId: number,
      id: text,
      type: value<number | string>(),
      mapId: maybe(text),
    },
    ...notices.says,
  },
  asks: {
    SHARE_DATA: question<[name: "generalPrompt"], Readonly<Record<string, object | undefined>>>(),
    GET_FONT_LIST: question<[], readonly Font[]>(),
    GET_TEXT_SETTINGS: question<
      [{ sourceId: string }],
      { settings: Settings; fontList: readonly Font[] }
    >(),
    /** The name under which a filter's pictures can be read from now on, or no longer. */
    SWITCH_FILTER_SHARED_MEMORY: question<
      [sourceId: string, filterId: string, on: boolean],
      { name?: string; res?: { ret?: unknown; error_msg?: string } | undefined } | undefined
    >(),
    /** Whether the source shows the text now. */
    CREATE_TEXT_SOURCE: question<[{ sourceId: string; settings: string }], boolean>(),
  },
  hears: {
    ...filterAnswer,
    ...greenAdjustment.hears,
    [WindowEvent.GET_TIMERGROUP_CONFIG]: { sourceId: text, settings: record<TimerConfig>() },
    /** The engine's own report of the phones that it sees, as JSON text. */
    MOBILE_CAMERA_STATE_CALLBACK: named<[report: unknown]>(),
  },
  shows: {
    ...shownFilters,
    ...shownGreen,
    [IpcChannel.EVENT_UPDATE_SOURCE_SETTING]: {
      sourceId: text,
      newSetting: maybe(text),
      newProperty: maybe(text),
      volControl: maybe(record<SoundRecord>()),
      titleName: maybe(text),
    },
  },
} as const satisfies WindowContract;
