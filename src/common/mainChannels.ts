/** What a page asks main about the machine. */
export const MachineChannel = {
  /** Answers `MemoryFigures`, as they really are. */
  MEMORY: "machine:memory",
  /** Answers the first processor's model. */
  PROCESSOR: "machine:processor",
  /** Answers `MachineFacts`. */
  FACTS: "machine:facts",
  /** Answers the number of the page's own process. */
  PAGE_PROCESS: "machine:page-process",
  /** Answers `PageUse`. */
  PAGE_USE: "machine:page-use",
  /** Answers `DocumentMemory`. */
  DOCUMENT_MEMORY: "machine:document-memory",
  /** Answers `SecurityToken`. */
  SECURITY_TOKEN: "machine:security-token",
} as const;
export type MachineChannel = (typeof MachineChannel)[keyof typeof MachineChannel];

/** What the page's process takes now. */
export interface PageUse {
  /** Percent of one core since it was last asked. */
  cpu: number;
  /** Kilobytes. */
  memory: number;
  /** Bytes: what its scripts' heap and what lies beside it hold. */
  scripts: object;
  /** Bytes: what its document holds. */
  document: object;
}

/** Bytes that a page holds beside its scripts' heap. */
export interface DocumentMemory {
  /** Elements and styles. */
  elements: number;
  /** With buffers and long texts. */
  total: number;
}

/** The login form hands it to the service, which knows the device by it. */
export interface SecurityToken {
  ret: boolean;
  token: string;
}

/** By what the service knows a machine. */
export interface MachineFacts {
  /** Of its first network adapter; empty without one. */
  hardwareAddress: string;
  /** Kind and release. */
  system: string;
}

/** How a page asks main for the marketplace's cookies; each is a blocking call. */
export const VgateChannel = {
  CurrentSessionCookiesOpr: "IPC_HOST_VGATE_CURRENT_SESSION_COOKIES_OPR",
  DefaultSessionCookiesOpr: "IPC_HOST_VGATE_DEFAULT_SESSION_COOKIES_OPR",
  AddRequestOriginHeader: "IPC_HOST_VGATE_ADD_REQUEST_ORIGIN_HEADER",
  /**
   * True for the one page that may ask the host to sign in again. Main decides, because several
   * pages learn of a lost session at the same moment.
   */
  ClaimLogin: "IPC_HOST_VGATE_CLAIM_LOGIN",
} as const;
export type VgateChannel = (typeof VgateChannel)[keyof typeof VgateChannel];

/** How the workbench plays a game that was downloaded for it: main starts the program and ends it. */
export const GameChannel = {
  /** Takes `GameStart`, answers `StartedGame`; nothing when there is no such game. */
  START: "game:start",
  /** Takes the game's number. */
  END: "game:end",
  /** Answers the names of the programs that the game runs as, in the system's own words. */
  PROGRAMS: "game:programs",
  /** Told with the number of a game that has ended or could not begin. */
  ENDED: "game:ended",
} as const;
export type GameChannel = (typeof GameChannel)[keyof typeof GameChannel];

export interface GameStart {
  /** The folder that it was unpacked into. */
  filePath: string;
  appName: string;
  /** Its arguments, as one text. */
  command: string;
}

/** On which a page hands its log lines to main, as level and text. */
export const PageLogChannel = {
  /** For the page's own log file. */
  FILE: "page-log:file",
  /** For the main process's log. */
  MAIN: "page-log:main",
} as const;
export type PageLogChannel = (typeof PageLogChannel)[keyof typeof PageLogChannel];

/** How windows ask each other through main, which knows the windows and holds the open requests. */

/** Stands before the name of every channel of the relay and of main's own named operations. */
export const RELAY_PREFIX = "zdv-ipc-service";

/** Milliseconds until a request without an answer fails. */
export const REQUEST_TIMEOUT = 10_000;

export interface WindowRequest {
  /** What the asked window receives. */
  data?: unknown;
  /** Window type, and what chooses among several windows of it. */
  windowParams?: [type: string, selector?: Record<string, unknown>];
  /** The window with this contents id; wins over `windowParams`. */
  webContentsId?: number;
  /** A fresh one is made when it is missing. */
  requestId?: string;
  /** Milliseconds. */
  timeout?: number;
  /** The asked window is still to be opened and learns the request's id another way. */
  skipCheckWebContents?: boolean;
}

/** The workbench tells main where in its window lies what others should leave free, each as a rectangle. */
export const WORKBENCH_PLACES = "workbench:places";
