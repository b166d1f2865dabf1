import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";

/** Any other state than 0 means that an effect was not played. */
const NOT_PLAYED = 1;

/** Gift effects and a detection's remedies: nothing here carries them out yet, and callers hear so. */
export function effectOperations({ callbacks }: Connection) {
  const tell = (type: NativeCallbackType, info: object) =>
    callbacks.deliver({ type, owner: "", info });

  return {
    /** Callers wait for the end of one effect before they begin the next. */
    StartShowGift: (_video: string, _folder: string) =>
      tell(NativeCallbackType.GIF_PLAYER_STATE, { play_state: NOT_PLAYED }),
    CallLiveAction(_action: string, _: unknown, key: string) {
      callbacks.register(NativeCallbackType.BEFORE_LIVE_DETECT_ACTION, "", key);
      tell(NativeCallbackType.BEFORE_LIVE_DETECT_ACTION, { result: false });
    },
  };
}
