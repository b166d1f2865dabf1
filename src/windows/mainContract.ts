import type { SchemaOpenType } from "#common/deepLinks.ts";
import type { DownloadTaskMessage } from "#common/downloadTask.ts";
import { DeepLinkChannel, IpcChannel, type WindowEvent } from "#common/ipcChannel.ts";
import type { IsvEntityStatus } from "#common/live.ts";
import { LOG_LEVELS } from "#common/logger.ts";
import {
  GameChannel,
  MachineChannel,
  type MachineFacts,
  PageLogChannel,
  type DocumentMemory,
  type PageUse,
  type SecurityToken,
  WORKBENCH_PLACES,
} from "#common/mainChannels.ts";
import { GET_ASSETS, type RuntimeAsset } from "#common/runtimeAssets.ts";
import type { MemoryFigures } from "#common/seenSystem.ts";
import type { WindowType } from "#common/windowType.ts";
import {
  type Fields,
  flag,
  type Kind,
  list,
  maybe,
  number,
  oneOf,
  oneOrMore,
  part,
  type RecordOf,
  record,
  text,
  value,
} from "#windows/contract.ts";

/**
 * What pages say to the main process and ask it, written down once: pages speak by it
 * (`renderer/base/mainProcess.ts`), main answers by it (`shell/messages/answerPages.ts`). Main must answer
 * every row, and what arrives is checked once, where it enters: pages of the service say some of it, too.
 */
export interface MainContract {
  /** One way. */
  readonly says: Readonly<Record<string, Given>>;
  /** What a page waits for; `answer` is for the compiler alone. */
  readonly asks: Readonly<
    Record<string, { readonly given?: Given; readonly answer: Kind<unknown> }>
  >;
}

/** A record, or a list of values. */
export type Given = Fields | readonly Kind<unknown>[];

type Values = Readonly<Record<string, unknown>>;

const selector = maybe(record<Values>());
/** Without a type the page's own window is meant. */
const window = { type: maybe(text), mapData: selector };
const opening = { type: text, mountData: maybe(record<object>()) };
const bounds = { x: number, y: number, width: number, height: number };
/** What is not to be seen has none. */
const workbenchPlaces = {
  pictures: maybe(part(bounds)),
  /** His scenes and their elements. */
  scenes: maybe(part(bounds)),
  /** Which live it is, and whether viewers see it. */
  profile: maybe(part(bounds)),
  /** His sound and the live's next step. */
  footer: maybe(part(bounds)),
};
export type WorkbenchPlaces = RecordOf<typeof workbenchPlaces>;
/** Main looks at nothing in it. */
const passedOn = [maybe(record<object>())] as const;

/** A message from window to window. Any field may be missing. */
export interface Envelope {
  readonly targetId?: number;
  readonly targetType?: string;
  readonly targetWinArgs?: Values;
  readonly targetTypes?: readonly string[];
  /** Ids of windows that are left out. */
  readonly filterContainerID?: readonly number[];
  /** Contents id to which an answer goes. */
  readonly fromId?: number;
  readonly event?: string;
  readonly payload?: unknown;
  /** A window counts what it says; the workbench tells with the same count how much of that it has heard. */
  readonly said?: number;
  readonly heard?: number | undefined;
}
const envelope = [record<Envelope>()] as const;

export const mainContract = {
  says: {
    // login and application
    /** What the login window is opened with. */
    [IpcChannel.LOGIN]: passedOn,
    [IpcChannel.LOGIN_SUCCESS]: { userId: maybe(text), username: maybe(text) },
    [IpcChannel.LOGOUT]: {},
    [IpcChannel.APP_RELAUNCH]: {},
    [IpcChannel.APP_EXIT]: {},
    [IpcChannel.OPEN_DEV_TOOLS]: {},
    /** The workbench can now take links of a kind. */
    [DeepLinkChannel.SCHEMA_SET_CAN]: { type: text, can: flag },
    /** The host signs in as somebody else for the last one. */
    [DeepLinkChannel.SCHEMA_LEAVE]: {},
    /** The login page has begun a login of that id. */
    [DeepLinkChannel.SCHEMA_LOGIN_ID]: [text],

    // windows
    [IpcChannel.OPEN_WINDOW]: opening,
    /** Closes the one of that type first. */
    [IpcChannel.OPEN_SOURCE_WINDOW]: { type: text, openConfig: part(opening) },
    [IpcChannel.SHOW_WINDOW]: { type: text },
    [IpcChannel.HIDE_WINDOW]: { type: text },
    [IpcChannel.RELOAD_WINDOW]: { type: text, args: selector },
    [IpcChannel.MAXIMIZE_CURRENT_WINDOW]: window,
    [IpcChannel.MINIMIZE_CURRENT_WINDOW]: window,
    [IpcChannel.CLOSE_CURRENT_WINDOW]: {},
    [IpcChannel.CLOSE_WINDOW]: [oneOrMore(part({ type: maybe(text), args: selector }))],
    [IpcChannel.CHANGE_WINDOW_SIZE]: { width: number, height: number },
    [WORKBENCH_PLACES]: workbenchPlaces,

    // from window to window
    [IpcChannel.SEND_TO_WINDOW_BY_ID]: envelope,
    [IpcChannel.SEND_TO_WINDOW_BY_TYPE]: envelope,
    [IpcChannel.SEND_TO_MYSEFT]: envelope,
    [IpcChannel.LIVE_DETAIL_CHANGED]: passedOn,
    [IpcChannel.SHOW_TOAST]: passedOn,
    [IpcChannel.SHOW_CONFIRM]: passedOn,
    [IpcChannel.HIDE_CONFIRM]: passedOn,
    [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: passedOn,
    [IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN]: passedOn,
    [IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN]: passedOn,
    [IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN]: passedOn,
    [IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE]: passedOn,
    [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE]: passedOn,
    [IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN]: passedOn,

    // files, downloads and logs
    [IpcChannel.OPEN_URL_EXTERNAL]: { url: text },
    [IpcChannel.SHOW_ITEM_IN_FOLDER]: { path: text },
    /** Into the download folder, each address once; the service's name for it stands in the log. */
    [IpcChannel.START_DOWNLOAD_FILE]: { url: oneOrMore(text), fileName: maybe(text) },
    /** Into a folder that the host chooses; the page gets all of it back with the news. */
    [IpcChannel.DOWNLOAD_FILE]: [record<Values>()],
    [IpcChannel.EVENT_DOWNLOAD_TASK]: [record<DownloadTaskMessage>()],
    [IpcChannel.UPLOAD_SDK_LOG]: {},
    [PageLogChannel.FILE]: [oneOf(LOG_LEVELS), text],
    [PageLogChannel.MAIN]: [oneOf(LOG_LEVELS), text],

    [GameChannel.END]: [number],
  },
  asks: {
    [IpcChannel.GET_ENV_VARIABLES]: {
      answer: value<{ version: unknown; windowType: string | undefined; env: "pre" | "prod" }>(),
    },
    /** Whether the new version is installed; then the program starts again. */
    [IpcChannel.VERSION_UPDATE_ACTION]: { answer: value<boolean>() },

    /** The window's id, which pages draw into it by; nothing when it is not open. */
    [IpcChannel.GET_WINDOW_HANDLE]: { given: window, answer: value<number | undefined>() },
    [IpcChannel.GET_WINDOW_BOUND]: {
      given: window,
      answer: value<RecordOf<typeof bounds> | undefined>(),
    },

    /** The folder that the host chooses, as a list of one. */
    [IpcChannel.SELECT_LOCAL_DIRECTORY]: { answer: value<readonly string[] | undefined>() },
    [IpcChannel.CHOICE_TARGET_DIR_PATH_BY_DIALOG]: {
      given: { event: value<WindowEvent>() },
      answer: value<readonly string[] | undefined>(),
    },
    /** Paths of the pictures in that size. */
    [IpcChannel.EVENT_SLIDER_IMAGE_COPY]: {
      given: { width: number, height: number, targets: list<string>() },
      answer: value<readonly string[]>(),
    },
    /** Path of the one picture that is made of them. */
    [IpcChannel.EVENT_MAKE_PRODUCT_VERIFY_IMAGE]: {
      given: { images: list<string>() },
      answer: value<string | undefined>(),
    },
    [GET_ASSETS]: {
      given: { reuse: maybe(flag) },
      answer: value<readonly RuntimeAsset[]>(),
    },

    [MachineChannel.MEMORY]: { answer: value<MemoryFigures>() },
    [MachineChannel.PROCESSOR]: { answer: value<string>() },
    [MachineChannel.FACTS]: { answer: value<MachineFacts>() },
    [MachineChannel.PAGE_PROCESS]: { answer: value<number | undefined>() },
    [MachineChannel.PAGE_USE]: { answer: value<PageUse | undefined>() },
    [MachineChannel.DOCUMENT_MEMORY]: { answer: value<DocumentMemory | undefined>() },
    [MachineChannel.SECURITY_TOKEN]: { answer: value<SecurityToken>() },

    /** The game's number; nothing when there is no such game. */
    [GameChannel.START]: {
      given: { filePath: text, appName: text, command: text },
      answer: value<number | undefined>(),
    },
    [GameChannel.PROGRAMS]: { given: [number], answer: value<readonly string[]>() },
  },
} as const satisfies MainContract;

/** Main's operations behind the relay of windows' requests (`renderer/base/windowMessenger.ts`). */
export const relayedContract = {
  says: {
    KILL_PROCESSES: [list<number | string>()],
    OPEN_DEFAULT_APP_SETTING_PANEL: {},
  },
  asks: {
    /** A PNG for each path; null where there is none. */
    GET_FILE_ICON: {
      given: [list<string>()],
      answer: value<readonly (Uint8Array | null)[]>(),
    },
    /** Clicks fall through the page's window. */
    TOGGLE_IGNORE_MOUSE_EVENT: {
      given: [flag, maybe(part({ forward: maybe(flag) }))],
      answer: value<void>(),
    },
  },
} as const satisfies MainContract;

/** What main tells pages: the program's own word, for which the compiler is enough. */
export interface MainNews {
  /** What the window was opened with; first of all, and after each load. */
  [IpcChannel.WINDOW_ONMOUNT_ARGS]: { pageData: Values; webContentId: number; title?: string };
  /** To a window that was made before anybody asked for it. */
  [IpcChannel.SHARED_CHILD_WINDOW_ONMOUNT]: {
    childWindowType: WindowType;
    pageData: Values;
    interactiveStartTime: number;
    webContentId: number;
  };
  /** From the page that has come into it, by way of main. */
  [IpcChannel.EVENT_CHILD_WINDOW_MOUNTED]: object;
  /** Of the page's own window. */
  [IpcChannel.MESSAGE_FROM_WINDOW]: { event: WindowEvent; payload?: boolean };
  [IpcChannel.WINDOW_SIZE_CHANGED]: object;
  [IpcChannel.WINDOW_SIZE_DONE]: object;
  [IpcChannel.SHOW_WINDOW]: { type: string };
  [IpcChannel.HIDE_WINDOW]: { type: string };
  /** To the workbench: another window goes. */
  [IpcChannel.CLOSE_WINDOW]: { type: WindowType; id: number };
  [IpcChannel.MESSAGE_FROM_OTHER_WINDOW]: Envelope;

  [IpcChannel.SHOW_TOAST]: { status: string; content: string };
  [DeepLinkChannel.SCHEMA_HANDLE]: {
    type: string;
    params: Readonly<Record<string, string>>;
    extend: { schemaOpenType: SchemaOpenType; startTime: number };
  };
  [IpcChannel.UPLOAD_SDK_LOG_DONE]: { url: string };
  [IpcChannel.EVENT_DOWNLOAD_TASK]: DownloadTaskMessage;
  [IpcChannel.DOWNLOAD_FILE_PROGRESS]: {
    percent: number;
    transferredBytes: number;
    totalBytes: number;
    downloadArgs: Values;
  };
  /** Without a path when it has failed. */
  [IpcChannel.DOWNLOAD_FILE_DONE]: { savePath?: string; source: unknown; extra: unknown };
  [IpcChannel.UPDATE_ISV_ENTITY_STATUS]: {
    payload: { entityId: unknown; status: IsvEntityStatus };
  };
  /** The game's number. */
  [GameChannel.ENDED]: number;
}

type ValueOf<K> =
  K extends Kind<infer Value>
    ? K extends { readonly mayMiss: true }
      ? Value | undefined
      : Value
    : never;
type ListOf<G extends readonly unknown[]> = { readonly [Index in keyof G]: ValueOf<G[Index]> };

/** How main reads it. */
export type ReadBy<G> = G extends readonly unknown[]
  ? ListOf<G>
  : G extends Fields
    ? RecordOf<G>
    : object;
/** What a page hands over. */
export type SentBy<G> = G extends readonly unknown[]
  ? undefined extends ListOf<G>[0]
    ? Partial<ListOf<G>>
    : ListOf<G>
  : Partial<ReadBy<G>> extends ReadBy<G>
    ? [given?: ReadBy<G>]
    : [given: ReadBy<G>];

export type Said<C extends MainContract> = keyof C["says"] & string;
export type Asked<C extends MainContract> = keyof C["asks"] & string;
/** A whole message, as it leaves a page. */
export type MessageBy<C extends MainContract> = {
  [Channel in Said<C>]: [channel: Channel, ...given: SentBy<C["says"][Channel]>];
}[Said<C>];
export type AskedWith<
  C extends MainContract,
  Channel extends Asked<C>,
> = C["asks"][Channel] extends { given: infer G } ? SentBy<G> : [];
export type Answered<C extends MainContract, Channel extends Asked<C>> = ValueOf<
  C["asks"][Channel]["answer"]
>;
