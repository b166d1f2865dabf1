import type { LiveDetailMode } from "#common/live.ts";

/**
 * A page module is a page of the service that a window shows in a frame of its own (`url[0]` of its
 * module information). Both sides post the records below to each other; a side that hears one from
 * anybody but its frame or its parent ignores it.
 *
 * The page says "ready", the window answers with the properties and sends them whole again whenever one
 * changes. A function among them travels as `{ "$call": "path.to.it" }`, and the page runs it by "call".
 */
export type FromPageModule =
  | PageModuleTalk
  | { type: "ready" }
  | { type: "call"; path: string; args: unknown[] }
  /** What a page of the service in a window of its own does by `QxnClient.invokeMethod(method, payload)`. */
  | { type: "invoke"; method: string; payload: string };

export type ToPageModule =
  | PageModuleTalk
  | { type: "properties"; properties: Record<string, unknown> };

/** Either side asks the other, and tells it what has happened. */
export type PageModuleTalk =
  | { type: "request"; number: number; name: string; args: readonly unknown[] }
  /** To the request of that number; `failure` is the text of one that failed. */
  | { type: "answer"; number: number; value?: unknown; failure?: string }
  | { type: "event"; name: string; args: readonly unknown[] };

/** The toolbox answers `GET_TOOLS_LIST` with its groups, and opens one of their tools by `OPEN_TOOL` and its id. */
export interface ToolGroup {
  title: string;
  tools: readonly { id: string; title: string }[];
}

/** The live selector's properties. Its answers are the payloads of the method "livedetail". */
export interface LiveSelectorProperties {
  /** Begins with the form for a new live. */
  createMode?: boolean;
  /** Shows nothing but the form of `liveId`. */
  editMode?: boolean;
  /** The current live. */
  liveId?: string;
  /** Whether it can be seen: the list is asked for anew each time that it becomes so. */
  visible: boolean;
  /** A live to choose without asking, as a deep link wants it. */
  autoChoice?: {
    liveId: string;
    onSuccess(liveId: string): void;
    onFailure(error: { type: string; err_info: string }): void;
  };
  /** `LoginCookie.FORM_TOKEN`, for the forms that the page sends. */
  _jw_token_?: string;
}
export type LiveSelectorAnswer =
  | { mode: typeof LiveDetailMode.CREATE | typeof LiveDetailMode.EDIT; liveId: string }
  | { mode: typeof LiveDetailMode.SELECT; newLiveDetail: { id: string; title: string } }
  | { mode: typeof LiveDetailMode.CANCEL };
