import type { GlobalCallback } from "#platform/media/client/callbacks.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";

/** `ret` 0 or more is success. */
export interface StartOutcome {
  readonly ret: number;
  readonly error_msg: string;
}

/** Names the running programme for a page that comes back. */
const ADDRESS = "media:programme";

export function startOperations({ mirror, callbacks }: Connection) {
  const join = (): StartOutcome => {
    try {
      mirror.join();
      return { ret: 0, error_msg: ADDRESS };
    } catch (error) {
      return { ret: -1, error_msg: String(error) };
    }
  };
  /** Main holds the programme, so ending the page's side never ends a push. */
  const leave = () => mirror.leave();

  return {
    InitOvliveSdk: (_isReconnect: boolean) => join(),
    RestoreOvliveSdk: (address: string): StartOutcome =>
      address === ADDRESS ? join() : { ret: -1, error_msg: `nothing runs at ${address}` },
    RegisterGlobalCallback: (callback: GlobalCallback) => callbacks.setGlobal(callback),
    RemoveCallback: (list: readonly { key: string }[]) => {
      for (const { key } of list) callbacks.remove(key);
    },
    Destory: leave,
    ExitServer: leave,
    KillServerProcess: () => mirror.tell("killEngine"),
  };
}
