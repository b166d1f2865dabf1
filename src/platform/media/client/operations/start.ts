import { textOf } from "#common/text.ts";
import type { GlobalCallback } from "#platform/media/client/callbacks.ts";
import { type Connection, settingsIn } from "#platform/media/client/nativeObject.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** `ret` 0 or more is success. */
export interface StartOutcome {
  readonly ret: number;
  readonly error_msg: string;
}

/** Names the running programme for a page that comes back. */
const ADDRESS = "media:programme";

export function startOperations(connection: Connection) {
  const { mirror, callbacks } = connection;
  let account: string | undefined;
  const join = (): StartOutcome => {
    try {
      mirror.join(account);
      return { ret: 0, error_msg: ADDRESS };
    } catch (error) {
      return { ret: -1, error_msg: String(error) };
    }
  };

  return {
    /** All JSON texts but the folder. The first says who the host is, the last what green screens begin with. */
    InitOvliveSdkConfig(
      appInfo: string,
      _featureSwitches: string,
      _remoteConfig: string,
      _switchData: string,
      _packageFolder: string,
      _powerInfo: string,
      extra: string,
    ) {
      const { mainUserId, user_id: userId } = settingsIn(appInfo);
      account = textOf(mainUserId) || textOf(userId); // who works for a host works with his scenes
      const { chroma_key_config: defaults } = settingsIn(extra);
      if (typeof defaults === "object" && defaults !== null)
        connection.greenScreenDefaults = defaults as Settings;
    },
    InitOvliveSdk: (_isReconnect: boolean) => join(),
    RestoreOvliveSdk: (address: string): StartOutcome =>
      address === ADDRESS ? join() : { ret: -1, error_msg: `nothing runs at ${address}` },
    RegisterGlobalCallback: (callback: GlobalCallback) => callbacks.setGlobal(callback),
    RemoveCallback: (list: readonly { key: string }[]) => {
      for (const { key } of list) callbacks.remove(key);
    },
    /** Main holds the programme, so ending the page's side never ends a push. */
    ExitServer: () => mirror.leave(),
    KillServerProcess: () => mirror.tell("killEngine"),
  };
}
