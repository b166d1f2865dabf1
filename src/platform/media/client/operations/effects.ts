import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import type { Connection } from "#platform/media/client/nativeObject.ts";
import type { GiftPlace } from "#platform/media/programme/running.ts";

/** Gift effects over windows, and a detection's remedies: nothing here carries those out yet. */
export function effectOperations({ callbacks, mirror }: Connection) {
  const tell = (type: NativeCallbackType, info: object) =>
    callbacks.deliver({ type, owner: "", info });

  const places = new Map<number, GiftPlace>();

  return {
    /** Of the places that are given next. */
    SetGiftShowWindowNum(count: number): void {
      for (const index of places.keys()) if (index >= count) places.delete(index);
    },
    /** A rectangle of a window's page. A running effect moves there. */
    SetGiftPos(
      index: number,
      window: number,
      _kind: number,
      _isInPage: boolean,
      ...[x, y, width, height]: readonly [x: number, y: number, width: number, height: number]
    ): void {
      places.set(index, { window, x, y, width, height });
      mirror.tell("placeGift", [...places.values()]);
    },
    /** Callers wait for the end of one effect before they begin the next. The browser keeps its film. */
    StartShowGift: (film: string, _folder: string) =>
      mirror.tell("playGift", film, [...places.values()]),
    CallLiveAction(_action: string, _: unknown, key: string | undefined) {
      if (key === undefined) return;
      callbacks.register(NativeCallbackType.BEFORE_LIVE_DETECT_ACTION, "", key);
      tell(NativeCallbackType.BEFORE_LIVE_DETECT_ACTION, { result: false });
    },
  };
}
