import { RELAY_PREFIX, type WindowRequest } from "#common/mainChannels.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type {
  Answered,
  Asked,
  AskedWith,
  relayedContract,
  Said,
  SentBy,
} from "#windows/mainContract.ts";

/**
 * Talk between windows: requests that are answered, and one-way messages. Main carries both. A
 * channel is named after a window type, usually the page's own; events are told apart by their name
 * alone.
 */
export interface WindowMessenger {
  readonly name: string;
  /**
   * Asks another window's handler. Fails when there is no such window, when no answer comes in time
   * (10 s unless given), and with the handler's own failure.
   */
  invokeTo(event: string, request: WindowRequest & { data?: readonly unknown[] }): Promise<unknown>;
  /** One way; a window that is not there hears nothing. */
  sendTo(event: string, message: WindowMessage): void;
  /** Returns what ends the listening. */
  on: Listen<void>;
  /** Answers `invokeTo`, a failure included. Returns what ends it. */
  handle: Listen<unknown>;
  /** Answers a request that this window was opened with: its mount data names the id. */
  manaualHandle(event: string, requestId: string, answer?: unknown): void;
  /** Asks main's own operation of that name. */
  invoke<Name extends Asked<Relayed>>(
    name: Name,
    ...given: AskedWith<Relayed, Name>
  ): Promise<Answered<Relayed, Name>>;
  send<Name extends Said<Relayed>>(name: Name, ...given: SentBy<Relayed["says"][Name]>): void;
}

type Relayed = typeof relayedContract;

export type WindowMessage = Pick<WindowRequest, "windowParams" | "webContentsId"> & {
  data?: readonly unknown[];
};

/** The type of the data is the caller's word for what the other window sends. */
type Listen<Answer> = <Data extends readonly unknown[]>(
  event: string,
  listener: (event: { type: string }, data: Data, from: MessageOrigin) => Answer,
) => () => void;

export interface MessageOrigin {
  /** Contents id of the sending window, for an answer by `sendTo`. */
  webContentsId: number;
  /** Only of a request. */
  requestId?: string;
}

export function windowMessenger(name: string): WindowMessenger {
  return {
    name,
    on,
    handle,
    invokeTo: (event, request) => shell.call(relay("invoke-to"), event, request),
    sendTo: (event, message) => shell.post(relay("send-to"), event, message),
    manaualHandle: (_event, requestId, answer) => reply(requestId, answer),
    invoke: (operation, ...given) => shell.call(relay(operation), ...given) as Promise<never>,
    send: (operation, ...given) => shell.post(relay(operation), ...given),
  };
}

const relay = (operation: string) => `${RELAY_PREFIX}-${operation}`;

const on: Listen<void> = (event, listener) =>
  shell.on(event, (data, from) =>
    listener(
      { type: event },
      (data ?? []) as Parameters<typeof listener>[1],
      from as MessageOrigin,
    ),
  );

const handle: Listen<unknown> = (event, handler) =>
  on(event, async (...message: Parameters<typeof handler>) => {
    const { requestId } = message[2];
    try {
      const answer = await handler(...message);
      if (requestId) reply(requestId, answer);
    } catch (error) {
      if (!requestId) throw error;
      reply(requestId, undefined, (error instanceof Error && error.message) || String(error));
    }
  });

function reply(requestId: string, answer: unknown, error?: string): void {
  shell.post(relay("reply-to"), requestId, answer, error);
}
