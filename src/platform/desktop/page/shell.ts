import type { OpenStoreFile } from "#common/storeFile.ts";
import { decode, encode } from "#platform/desktop/codec.ts";
import { StoreMirror } from "#platform/desktop/page/storeMirror.ts";
import {
  BINDING,
  type BlockingAnswer,
  type BlockingCall,
  CALL_PATH,
  FIRST_WORDS,
  type FromPage,
  OPEN_STORE,
  RECEIVER,
  type StoreSnapshot,
  type ToPage,
} from "#platform/desktop/protocol.ts";

/**
 * A page's line to the main process. Messages arrive in the order in which they were sent, blocking
 * calls included. Arguments and answers are plain JSON values, byte arrays, dates and big integers.
 */
export interface Shell {
  /** One way. */
  post(channel: string, ...args: unknown[]): void;
  /** Completes with the handler's answer or fails with its error's message. */
  call(channel: string, ...args: unknown[]): Promise<unknown>;
  /** The page waits. Only where the value is needed at once; what is read often is mirrored. */
  callSync(channel: string, ...args: unknown[]): unknown;
  /** Returns what ends the listening. */
  on(channel: string, listener: (...args: unknown[]) => void): () => void;
  /** The store files, mirrored: a read costs nothing. */
  openStore: OpenStoreFile;
}

declare global {
  // oxlint-disable-next-line no-var -- component tests put a line of their own here first
  var workbenchShell: Shell | undefined;
}

export const shell: Shell = globalThis.workbenchShell ?? connect();

interface Call {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

function connect(): Shell {
  const send = take(BINDING) as ((text: string) => void) | undefined;
  const snapshot = take(FIRST_WORDS) as StoreSnapshot | undefined;
  if (!send || !snapshot) throw new Error("This page runs only in a window of the program.");

  const document = crypto.randomUUID();
  const mirror = new StoreMirror(document, snapshot);
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();
  const calls = new Map<number, Call>();
  let sent = 0;
  let callCount = 0;

  const tell = (message: FromPage) => {
    sent++;
    send(encode(message));
  };

  const receive = (message: ToPage) => {
    if ("change" in message) mirror.apply(message.change);
    else if ("answerTo" in message) {
      const call = calls.get(message.answerTo);
      calls.delete(message.answerTo);
      if (message.error === undefined) call?.resolve(message.value);
      else call?.reject(new Error(message.error));
    } else {
      for (const listener of listeners.get(message.channel) ?? []) {
        try {
          listener(...message.args);
        } catch (error) {
          reportError(error); // the others still hear it
        }
      }
    }
  };
  Object.defineProperty(globalThis, RECEIVER, {
    value: (text: string) => (decode(text) as ToPage[]).forEach(receive),
  });
  tell({ hello: document, seq: mirror.seq });

  const callSync = (channel: string, ...args: unknown[]): unknown => {
    const call: BlockingCall = { document, sent, seq: mirror.seq, channel, args };
    const request = new XMLHttpRequest();
    request.open("POST", CALL_PATH, false);
    request.send(encode(call));
    const answer = decode(request.responseText) as BlockingAnswer;
    for (const change of answer.changes) mirror.apply(change);
    if (answer.error !== undefined) throw new Error(answer.error);
    return answer.value;
  };

  return {
    post: (channel, ...args) => tell({ channel, args }),
    call: (channel, ...args) =>
      new Promise((resolve, reject) => {
        calls.set(++callCount, { resolve, reject });
        tell({ channel, args, call: callCount });
      }),
    callSync,
    on(channel, listener) {
      const known = listeners.get(channel) ?? new Set();
      listeners.set(channel, known);
      known.add(listener);
      return () => known.delete(listener);
    },
    openStore(name, defaults) {
      if (!mirror.has(name)) callSync(OPEN_STORE, name); // the answer brings its content
      const file = mirror.file(name, (operations) => tell({ store: name, operations }));
      const missing = Object.entries(defaults ?? {}).filter(
        ([key]) => !Object.hasOwn(file.read(), key),
      );
      if (missing.length > 0)
        file.change(missing.map(([key, value]) => ({ kind: "set", path: [key], value })));
      return file;
    },
  };
}

/** What main left for the first script, and only for it. */
function take(name: string): unknown {
  const value: unknown = Reflect.get(globalThis, name);
  Reflect.deleteProperty(globalThis, name);
  return value;
}
