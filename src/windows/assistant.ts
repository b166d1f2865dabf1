import type { DetectFinding, DetectResult } from "#common/diagnosis.ts";
import type { DetectedException } from "#common/exceptions.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import {
  list,
  maybe,
  named,
  question,
  record,
  text,
  whole,
  type WindowContract,
} from "#windows/contract.ts";
import { notices } from "#windows/messages/anyWindow.ts";
import { greenChanges } from "#windows/messages/green.ts";
import { diagnosisQuestions, diagnosisMessages } from "#windows/roomStatus.ts";

/** Something for the engine, by the name of its operation. Only some are open to the assistant. */
export interface OperationRequest {
  /** Said again with the answer; without one there is none. */
  readonly requestId?: string;
  readonly functionName: string;
  readonly params?: readonly unknown[];
}
export interface OperationResult {
  readonly requestId?: string;
  readonly res: unknown;
}

/** What the assistant is shown to talk about. */
export interface OccurredException {
  readonly desc: string;
  readonly data: DetectFinding;
}

/** Of the camera that the assistant changes. */
export const MEANT_CAMERA = "meant-camera";

/** Hosts the service's assistant, a page from outside, and carries its wishes to the workbench. */
export const assistant = {
  type: WindowType.AI_COPILOT,
  opened: {
    /** Top middle of the window, on the screen. */
    position: maybe(record<{ x: number; y: number }>()),
    /** Who waits for the assistant to be ready. */
    ipcRequests: maybe(list<{ channel: string; requestId: string }>()),
  },
  says: {
    ...diagnosisMessages,
    CALL_NAPI_FUNCTION: named<[request: OperationRequest]>(),
    /** The green screen of the camera that the host means suits itself to the cloth. */
    GREEN_AI_ADJUST: named<[]>(),
    [IpcChannel.EVENT_GREEN_SETTING]: greenChanges[IpcChannel.EVENT_GREEN_SETTING],
    ...notices.says,
  },
  asks: {
    ...diagnosisQuestions,
    GET_LIVE_TOOLS: question<[], readonly { name: string; id: string }[]>(),
    /** A window by its type, or a tool by its id. Whether it was opened. */
    OPEN_WINDOW: question<
      [kind?: unknown, target?: unknown, options?: { readonly params?: object }],
      boolean
    >(),
    GET_LIVE_STATUS: question<[], { isStreaming: boolean }>(),
    /** The web address of a camera's picture; empty without one. */
    GET_CAMERA_SNAPSHOT: question<[wish?: unknown], string | undefined>(),
    /** Whether the camera that the host means stands before a green screen. */
    GREEN_EXIST: question<[], boolean>(),
  },
  hears: {
    CALL_BEFORE_LIVE_ACTION_RESULT: named<[OperationResult]>(),
    GET_SETTINGS_RESULT: named<[OperationResult]>(),
    SET_SETTINGS_RESULT: named<[OperationResult]>(),
    GREEN_AI_ADJUST_CALLBACK: named<[result: unknown]>(),
    EXCEPTION_OCCUR: named<[OccurredException]>(),
    [WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT]: whole<DetectedException>(),
    [WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT]: { data: record<DetectResult>() },
  },
  shows: { [MEANT_CAMERA]: { name: text } },
} as const satisfies WindowContract;
